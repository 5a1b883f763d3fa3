/*
 * Tests which mixer the card shows for a mix, given where the Full mix is and how the editor
 * opened. Each case is pressed into one line of text, so that the switch, the faders, the groups
 * and the summary are checked together.
 */
import { expect, it } from 'vitest';
import type { FullMixState } from '../../../../../shared/ipc/songs';
import type { ArrangementMix } from '../../../../../shared/songs/mix/channels';
import { fullBandSong } from '../../../../../shared/songs/package/fixtures/full-band';
import { pianoVersion } from '../../../../../shared/songs/package/fixtures/piano-version';
import { mixerCard } from './mixer-card';

const here: FullMixState = { kind: 'here' };
const notHere: FullMixState = { kind: 'notHere' };
/**
 * Told as 43%, rounded from 42.6.
 */
const arriving: FullMixState = { kind: 'downloading', progress: 0.426 };
const on: ArrangementMix = { fullMixer: true };
const quietBass: ArrangementMix = { groups: { bass: { level: 0.5 } } };

// What differs between `opened` and `mix` matters as much as the mix. A switch already on when the
// editor opened reads as off without the Full mix, but one turned on here stays on and waits with
// no groups. In the last case bass, drum kit and master make three changes: two are named and "1
// more" counted.
it.each<[what: string, opened: ArrangementMix, mix: ArrangementMix, fullMix: FullMixState, shows: string]>([
  ['a song as recorded', {}, {}, here, 'off, simple faders: 1 | Simple mixer · Vocals'],
  ['a switch that was on', on, on, here, 'on, full faders: 6 | Full mixer · 6 groups'],
  ['levels that need the Full mix', quietBass, quietBass, here, 'on, full faders: 6 | Bass at 50%'],
  ['a switch that was on, without the Full mix', on, on, notHere, 'off, simple faders: 1 | Simple mixer · Vocals'],
  ['the same, turned on here', {}, on, notHere, 'on, full faders: none | Full mixer not downloaded'],
  ['the same, on its way', {}, on, arriving, 'on, full faders: none | Downloading the full mixer · 43%'],
  [
    'such levels without the Full mix',
    quietBass,
    quietBass,
    notHere,
    'missing, simple faders: 1 | Simple mixer · Vocals',
  ],
  [
    'such levels, asked for',
    quietBass,
    quietBass,
    arriving,
    'on, full faders: none | Downloading the full mixer · 43%',
  ],
  [
    'more than two changes',
    {},
    { ...quietBass, fullMixer: true, master: 0.8, stems: { kit: { level: 1, muted: true } } },
    here,
    'on, full faders: 6 | Bass at 50% · Drum kit muted · and 1 more',
  ],
])('shows the mixer of %s', (_what, opened, mix, state, shows) => {
  const fullMix = { mix: state, isKnown: true, refusal: null };
  const card = mixerCard({ song: fullBandSong, songDownloads: null, fullMix, mix, opened }, (text) => text);
  // Missing is asked first, because a missing Full mix also has `isOn` set.
  const lever = card.fullMixer?.isMissing ? 'missing' : card.fullMixer?.isOn ? 'on' : 'off';
  // Null groups print as "none", which sets waiting for the Full mix apart from an empty list.
  expect(`${lever}, ${card.faders} faders: ${card.groups?.length ?? 'none'} | ${card.summary.join(' · ')}`).toBe(shows);
});

// Even with downloads set to `full`, a song that has no Full mix gets null in place of a switch,
// not one that is off.
it('has no switch for a song of one mix', () => {
  const fullMix = { mix: notHere, isKnown: true, refusal: null };
  const card = mixerCard({ song: pianoVersion, songDownloads: 'full', fullMix, mix: {}, opened: {} }, (text) => text);
  expect(card).toMatchObject({ faders: 'simple', fullMixer: null });
});
