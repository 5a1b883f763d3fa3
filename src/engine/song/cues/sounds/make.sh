#!/bin/bash
# Makes the click, the spoken words and the swell. Needs:
# apt-get install -y --no-install-recommends festival festvox-us-slt-hts sox ffmpeg
set -euo pipefail; cd "$(dirname "$0")"
w=$(mktemp -d); trap 'rm -rf "$w"' EXIT

# Two short woody tones, an octave apart as in the songs' own recorded clicks.
click() {
  local body="sin(2*PI*$2*t)*exp(-110*t) + 0.45*sin(2*PI*$2*2.76*t)*exp(-240*t) + 0.2*sin(2*PI*$2*5.4*t)*exp(-500*t)"
  ffmpeg -v error -y -f lavfi -i "aevalsrc=0.62*($body):s=48000:d=0.06" -af afade=t=out:st=0.05:d=0.01 -bitexact "$1"
}
click click-high.wav 1760
click click-low.wav 880

# Spoken by one voice, cut so that the word begins with the file, all equally loud, and at the rate of most songs: others
# are resampled as they load. A number may last no longer than its beat in a quick song.
say() {
  local word=$1 text=$2 longest=${3:-9}
  echo "$text" | text2wave -eval '(voice_cmu_us_slt_arctic_hts)' -o "$w/raw.wav"
  sox "$w/raw.wav" "$w/cut.wav" highpass 90 treble 4 3500 silence 1 0.004 0.5% reverse silence 1 0.004 0.25% reverse
  local speed gain
  speed=$(awk -v d="$(soxi -D "$w/cut.wav")" -v l="$longest" 'BEGIN { print (d > l ? d / l : 1) }')
  sox "$w/cut.wav" "$w/fit.wav" tempo -s "$speed"
  gain=$(sox "$w/fit.wav" -n stat 2>&1 | awk '/RMS.*amplitude/ { print 20 * log(0.17 / $3) / log(10) }')
  sox -D "$w/fit.wav" -b 16 "voice/$word.wav" rate -v 48000 gain -l "$gain"
}
mkdir -p voice
for word in Intro Verse Chorus Bridge Tag Outro End Ending Instrumental Interlude Link Solo Refrain Repeat Build Breakdown; do
  say "$word" "$word"
done
say PreChorus "Pre chorus"
say TurnAround "Turn around"
for word in Intro Verse Chorus Bridge Outro Refrain Solo; do say "Repeat$word" "Repeat $word"; done
say RepeatPreChorus "Repeat pre chorus"
numbers=(One Two Three Four Five Six)
for beat in 1 2 3 4; do say "4-4-$beat" "${numbers[beat - 1]}" 0.4; done
for beat in 1 2 3 4 5 6; do say "6-8-$beat" "${numbers[beat - 1]}" 0.28; done

# A cymbal rolled up over the three seconds before a pad, then left to ring: the plate's own tones, its body and its air,
# the higher the later they come and the sooner they go.
bands=""
band() {
  local shape="$2*if(lt(t,3),pow(t/3,$3),exp(-$4*(t-3)))"
  bands+="[in]$1,aeval='val(0)*$shape|val(1)*$shape'[out];"
}
for tone in 437 619 883 1271 1867 2731; do band "bandpass=f=$tone:width_type=q:w=24" 0.5 2.2 0.9; done
band "highpass=f=1800,lowpass=f=6000" 0.1 2.6 1.2
band "highpass=f=5500,highpass=f=5500" 0.16 3.6 1.7
count=$(grep -o ';' <<< "$bands" | wc -l)
links() { seq -f "[$1%g]" -s '' "$count"; }
for n in $(seq "$count"); do bands=${bands/\[in\]/[i$n]}; bands=${bands/\[out\]/[o$n]}; done
ffmpeg -v error -y -filter_complex "aevalsrc='random(0)*2-1|random(1)*2-1':c=stereo:s=48000:d=7,asplit=$count$(links i);
  $bands$(links o)amix=inputs=$count:normalize=0,afade=t=out:st=6:d=1,volume=2.2,alimiter=limit=0.6:level=0,aformat=channel_layouts=stereo" \
  -c:a aac -b:a 112k -movflags +faststart -bitexact crash-swell.m4a
