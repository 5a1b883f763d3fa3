/*
 * Draws the song parts of the kit with the example song, as three named pictures: the inline
 * preview, the arrangement cards, and the strips above a mixer. An entry builds its view only when
 * it is called, and two of them bring an `act` that clicks in the page handed to it. Callbacks
 * mostly lead to `nothing`, so the views stay as their props set them; the mix is the exception,
 * since a preset taken there goes into the state of `Mixer`.
 */
import { useState } from 'react';
import type { ArrangementMix } from '../../../shared/songs/mix/channels';
import { fullMixerGroups } from '../../../shared/songs/mix/mixer/mixer-groups';
import { type StripMoment, songStripOf } from '../../../shared/songs/strip/drawn/song-strip';
import { noPad } from '../../../shared/testing/song-pad';
import night from '../pictures/art/night.svg';
import type { Pictures } from '../pictures/picture';
import { EXAMPLE_END_SEC, exampleItems, exampleSong } from '../testing/example-song';
import { SongArrangementCard } from './arrangements/song-arrangement-card';
import { SongArrangementChoices } from './arrangements/song-arrangement-choices';
import { Channels, MasterRow } from './mixer/channel-row';
import { MixPresets } from './mixer/mix-presets';
import { MixerGroups } from './mixer/mixer-groups';
import { SongInlinePreview } from './preview/song-inline-preview';
import { SongPosterCaptions } from './preview/song-poster-captions';
import { SongStripBlocks } from './strip/song-strip-blocks';

const nothing = () => undefined;

/** The rest of the order after the second verse is left out. */
const SKIPPED = { items: exampleItems.filter((_, index) => index < 4 || index > 6), origins: {} };

/**
 * `songStripOf` gives a function of the moment, or nothing, in which case only the empty frame is
 * drawn. `skips` hands it the shortened order beside the full one, while `ends` swaps both the
 * song and its items.
 */
function Strip({ at, skips = false, ends }: { at: Partial<StripMoment>; skips?: boolean; ends?: boolean }) {
  // The slice keeps the items at 1, 2 and 3, so the strip begins after the first item and stops
  // before the fifth.
  const items = ends ? exampleItems.slice(1, 4) : exampleItems;
  const song = ends ? sungEarly : exampleSong;
  const strip = songStripOf(
    { song, recordingEndSec: EXAMPLE_END_SEC, items, padAvailable: true },
    skips ? SKIPPED : null,
  );
  // `at` is spread last and wins: `{ planSec: 20 }` replaces 86 and leaves `pad` null and
  // `nextFixed` false.
  const view = strip?.({ planSec: 86, pad: null, nextFixed: false, ...at });
  return (
    <div className="qx-song-strip">
      {view && <SongStripBlocks view={view} onTapItem={nothing} onTapPad={nothing} onSeek={nothing} />}
    </div>
  );
}

/**
 * Each section gets a vocal offset of -2 beats, on copies, so `exampleSong` stays as it is for the
 * other views. `Strip` stands above this constant but reads it only when it is drawn, after the
 * module has run.
 */
const sungEarly = {
  ...exampleSong,
  sections: exampleSong.sections.map((section) => ({ ...section, vocalOffsetBeats: -2 })),
};

function Mixer() {
  // It starts with drums muted and vocals at 0.65. `MixPresets` replaces the whole mix through
  // `setMix`; the channels below draw from the same state but can't change it, as their callback
  // does nothing.
  const [mix, setMix] = useState<ArrangementMix>({ groups: { drums: { muted: true }, vocals: { level: 0.65 } } });
  return (
    <div style={{ width: 348, display: 'grid', gap: 8 }}>
      <MixPresets song={exampleSong} mix={mix} onTake={setMix} />
      <Channels>
        <MasterRow level={0.9} onLevel={nothing} />
        <MixerGroups on="full" song={exampleSong} mix={mix} groups={fullMixerGroups(exampleSong)} onChannel={nothing} />
      </Channels>
    </div>
  );
}

/**
 * Matched to the arrangements by index, so a third arrangement would get null until a colour is
 * added here.
 */
const BACKGROUNDS = ['#2a3f63', '#5b2a4a'].map((id) => ({ type: 'color', id, fileId: null }));

function Arrangements() {
  const poster = (
    <span className="qx-poster">
      <img src={night} alt="" />
      <SongPosterCaptions text={exampleSong} />
    </span>
  );
  const card = { fileId: 'song', songKey: 'D', keyOffset: 2, durationSec: 242, onPlay: nothing };
  // `now` is a constant, 1,000,000 above the first arrangement's `lastUsedAt`; the second has null
  // there. The durations come from the index as well: 242 * 0 is 0 and 242 * 1 is 242, so one row
  // shows a length of zero.
  return (
    <div style={{ display: 'grid', gridTemplateColumns: '348px 348px 120px', gap: 32, padding: 32 }}>
      <SongArrangementCard {...card} title="Evening" playlistOnly poster={poster} />
      <div>
        <SongArrangementChoices
          chosenId="0"
          now={1_800_000_000}
          onChoose={nothing}
          onCreate={nothing}
          arrangements={['Sunday morning', 'Evening, without drums'].map((name, index) => ({
            ...{ id: `${index}`, name, durationSec: 242 * index },
            lastUsedAt: index === 0 ? 1_799_000_000 : null,
            background: BACKGROUNDS[index] ?? null,
          }))}
        />
      </div>
      <span className="qx-item-thumb" style={{ position: 'relative' }}>
        <img src={night} alt="" />
        <SongPosterCaptions text={{ ...exampleSong, title: 'Holy, Holy, Holy (Lord God Almighty)' }} />
      </span>
    </div>
  );
}

const Preview = () => (
  <div style={{ width: 348, margin: 32 }}>
    <SongInlinePreview posterUrl={night} text={exampleSong} prepare={async () => null} />
  </div>
);

export default {
  preview: () => ({
    view: <Preview />,
    answers: { 'store:get': () => undefined },
    // The promise ends half a second after the click, which leaves `prepare` time to answer its
    // null and the view time to follow. Without a button nothing is clicked, but the wait remains.
    async act(page) {
      page.querySelector('button')?.click();
      await new Promise((resolve) => setTimeout(resolve, 500));
    },
  }),
  arrangements: () => ({ view: <Arrangements /> }),
  // The strips differ by one moment each: the skipped order at the default 86, a pad asked for
  // after `item-4`, the same pad holding at 109.99, and the short order at 20. `noPad` is spread
  // first, so the named fields override it.
  all: () => ({
    view: (
      <div style={{ display: 'grid', gap: 32, padding: 32 }}>
        <Strip at={{}} skips />
        <Strip at={{ pad: { ...noPad, afterItemId: 'item-4', asked: true, next: true } }} />
        <Strip at={{ planSec: 109.99, pad: { ...noPad, afterItemId: 'item-4', holding: true, next: true } }} />
        <Strip at={{ planSec: 20 }} ends />
        <Mixer />
      </div>
    ),
    act: (page) => page.querySelector<HTMLElement>('.qx-stems[aria-expanded]')?.click(),
  }),
} satisfies Pictures;
