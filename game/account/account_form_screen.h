#pragma once

#include "game/ui/framework/screen_base.h"
#include "game/ui/widgets/label_button.h"
#include "game/ui/widgets/text_field.h"

// 110005: an e-mail address and a password. They make a new account, or a second way to the present player.
class AccountFormScreen : public ScreenBase {
public:
	Ref<TextField> address, password;
	Ref<TextLabel> about;
	Ref<LabelButton> other;

	bool Prepare() override;
	void Confirm(); // checks both, then asks

protected:
	virtual const char* Question() const; // names the texts that ask
	virtual void Send();
	virtual bool MakesAnother() const; // player, and he has one already
	bool IsHisOwnAddress() const;

private:
	void Bind();
};

// 30014: the same for an account that exists.
class AccountLoginScreen : public AccountFormScreen {
public:
	bool Prepare() override;
	static void BeginAnew();

protected:
	const char* Question() const override;
	void Send() override;
	bool MakesAnother() const override { return false; }
};

void BuildAccountFormScreen(GameObject& root);
void BuildAccountLoginScreen(GameObject& root);
