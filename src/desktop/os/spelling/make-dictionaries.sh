#!/usr/bin/env bash
# Makes the dictionaries anew: for the browser (.bdic) and for the menus' suggestions (.aff, .dic), with their licences. Needs
# the Debian packages qtwebengine5-dev-tools, libqt5webengine-data, hunspell-en-us and hunspell-en-gb.
set -eu
cd "$(dirname "$0")/dictionaries"
for language in en-US en-GB; do
  for kind in aff dic; do cp "/usr/share/hunspell/${language/-/_}.$kind" "$language.$kind"; done
  /usr/lib/qt5/bin/qwebengine_convert_dict "$language.dic" "$language.bdic"
done
cp /usr/share/doc/hunspell-en-us/copyright en-US.licence.txt
zcat /usr/share/doc/hunspell-en-gb/README_en_GB.txt.gz > en-GB.licence.txt
