#!/usr/bin/env bash
# real-desktop.sh COMMAND...: runs a command on a desktop of its own: two X outputs (1920x1080, and 1280x720 right of it),
# a window manager and a private sound server with the sinks "main" (2 channels) and "stage" (8). Needs root.
set -u
here=$(cd "$(dirname "$0")" && pwd)
# Whatever starts a session service of its own would outlive the run otherwise.
[ -n "${DESKTOP_SESSION_OPEN:-}" ] || DESKTOP_SESSION_OPEN=1 exec dbus-run-session -- "$0" "$@"

folder=$(mktemp -d)
chmod 700 "$folder"
started=()
trap 'kill "${started[@]}" 2>/dev/null; wait "${started[@]}" 2>/dev/null; rm -rf "$folder"' EXIT
wait_for() {
  for _ in $(seq 100); do
    "$@" >/dev/null 2>&1 && return
    sleep .1
  done
  echo "Waited in vain for: $*" >&2
  cat "$folder"/*.log >&2
  exit 1
}

export XDG_RUNTIME_DIR=$folder HOME=$folder PULSE_SERVER=unix:$folder/pulse/native
# The server chooses a free display and writes its number.
mkfifo "$folder/display"
/usr/lib/xorg/Xorg -displayfd 3 -noreset -nolisten tcp -novtswitch -sharevts -config "$here/real-desktop.conf" \
  -logfile "$folder/xorg-server.log" 3>"$folder/display" >"$folder/xorg.log" 2>&1 &
started+=($!)
read -r -t 15 number <"$folder/display" || wait_for false
export DISPLAY=:$number
wait_for xdpyinfo
xrandr --addmode DUMMY1 1280x720
xrandr --output DUMMY1 --mode 1280x720 --right-of DUMMY0
# Makes the server look at the output: programs would see one display otherwise.
xrandr >/dev/null

openbox >/dev/null 2>&1 &
started+=($!)
wait_for sh -c 'xprop -root _NET_SUPPORTING_WM_CHECK | grep -q "window id"'

# Programs play at the server's own rate, whatever an output's is: any other would be resampled on the way.
mkdir -p "$folder/.config/pulse"
echo 'default-sample-rate = 48000' >"$folder/.config/pulse/daemon.conf"
pulseaudio -n --daemonize=no --exit-idle-time=-1 -L "module-native-protocol-unix auth-anonymous=1" \
  -L "module-null-sink sink_name=main channels=2 rate=48000 sink_properties=device.description=Main" \
  -L "module-null-sink sink_name=stage channels=8 rate=48000 sink_properties=device.description=Stage" \
  >"$folder/pulseaudio.log" 2>&1 &
started+=($!)
wait_for pactl info

"$@"
