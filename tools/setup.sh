# Shared by ./run and ./test: installs what is missing, then builds.

packages="g++ cmake ninja-build ccache pkg-config
	libsdl2-dev libgles2-mesa-dev libegl1-mesa-dev libgl1-mesa-dri libopenal-dev libvorbis-dev vorbis-tools
	libglm-dev libfreetype-dev libfmt-dev nlohmann-json3-dev
	libcurl4-openssl-dev libcpp-httplib-dev libsqlite3-dev zlib1g-dev libzip-dev nettle-dev libexpat1-dev
	libjpeg62-turbo-dev libpng-dev libglib2.0-dev librsvg2-bin fonts-quicksand fonts-dejavu-core
	fonts-droid-fallback
	xvfb
	libgtest-dev libgmock-dev libbenchmark-dev"

# Shows web pages inside the game; where it can't be had, they open in the browser.
extras="libwebkit2gtk-4.1-dev"

fail() {
	echo "$*" >&2
	exit 1
}

install_packages() {
	command -v dpkg-query >/dev/null || fail "This needs Debian 12 or a system like it: dpkg is missing."
	local missing="" package installed
	installed=$(dpkg-query -W -f ' ${Package}:${Status}' $packages $extras 2>/dev/null)
	for package in $packages $extras; do
		[[ $installed == *" $package:install ok installed"* ]] || missing="$missing $package"
	done
	[ -z "$missing" ] && return
	local sudo=""
	if [ "$(id -u)" != 0 ]; then
		command -v sudo >/dev/null || fail "Please install as root:$missing"
		sudo=sudo
	fi
	echo "Installing:$missing"
	local log
	log=$(mktemp)
	{
		$sudo apt-get update -qq &&
			{ apt-cache show $extras || missing=${missing/ $extras/}; } &&
			$sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing
	} >"$log" 2>&1 || fail "That failed: $(grep -m1 '^[EW]: ' "$log" || tail -n1 "$log")"
	rm -f "$log"
}

# build FOLDER [CMAKE OPTION ...]: configures and builds everything into the folder.
build() {
	local folder=$1
	shift
	mkdir -p "$folder"
	cmake -S . -B "$folder" -G Ninja "$@" >"$folder/configure.log" 2>&1 || {
		cat "$folder/configure.log" >&2
		fail "The build could not be prepared."
	}
	cmake --build "$folder" ${targets:+--target $targets} || fail "The build failed."
}
