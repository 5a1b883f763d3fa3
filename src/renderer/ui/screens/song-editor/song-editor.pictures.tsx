/*
 * Sets up the song editor in the states that are to be pictured. Each entry at the end calls
 * `editor` with what differs: the opening, the lock of a song on air, answers from the bridge, and
 * a list of presses. `editor` mounts the view over example data, waits until the song is drawn,
 * and then presses the named controls in turn to reach the state.
 */
import { fileIdFor } from '../../../../shared/files/stock-files';
import type { SongEditorOpening } from '../../../../shared/ipc/songs';
import type { SongOnAir } from '../../../../shared/songs/on-air/slide-on-air';
import nightArt from '../../pictures/art/night.svg';
import type { Picture, Pictures } from '../../pictures/picture';
import { art, settled } from '../../pictures/tools';
import { exampleItems, exampleSong } from '../../testing/example-song';
import { silentSound } from '../../testing/silent-sound';
import { allDownloads, downloadedFile } from '../../window/downloads/testing/downloaded-file';
import { SongEditor } from './song-editor';
import { editorAnswers, exampleContent, exampleOpening, preparedEdit } from './testing/example-opening';

const night = art(nightArt);
const motionFileId = fileIdFor(exampleSong.defaultBackground.motion.background);

const channel = (changes: object) => ({ level: 1, muted: false, soloed: false, ...changes });
const changed = {
  ...exampleContent,
  arrangement: {
    ...exampleContent.arrangement,
    groups: { vocals: channel({ level: 0.65 }), drums: channel({ muted: true }) },
    master: 0.9,
  },
  keyOffset: 2,
  capoFret: 2,
  lyrics: { linesPerPage: null, chords: 'corner', musiciansView: 'pageTurn' },
} as const;

/**
 * Four rows are fixed, and the playing row must be among them, as `rowLock` calls a row outside
 * the list editable. With `holdingPad` false, item-4 counts as playing, and the fixed rows before
 * it as played.
 */
const onAir: SongOnAir = {
  slideId: 'song-slide',
  inService: true,
  lock: {
    fixedItemIds: exampleItems.slice(0, 4).map(({ id }) => id),
    playingItemId: 'item-4',
    holdingPad: false,
    nextFixed: false,
  },
};

interface Shown extends Partial<Omit<Picture, 'view'>> {
  readonly opening?: Partial<SongEditorOpening>;
  readonly opensAt?: 'display';
  readonly onAir?: SongOnAir;
  /** What is pressed, one after the other, by its name or its words. */
  readonly press?: readonly string[];
}

/**
 * `onAir` is renamed to `air` here, so that it doesn't hide the constant above.
 */
function editor({ opening, opensAt, onAir: air = undefined, press = [], answers, ...more }: Shown = {}): Picture {
  const backdrop = { kind: 'image', mediaUrl: night, fileId: 'night', fit: 'cover', thumbnailUrl: null } as const;
  // `more` comes first, so the view, the answers and `act` below win over it; its own `act` is
  // called at the end instead.
  return {
    ...more,
    view: (
      <SongEditor
        song={{ kind: 'slide', slideId: 'song-slide' }}
        opensAt={opensAt}
        onAir={air ?? null}
        onClose={() => undefined}
      />
    ),
    answers: {
      ...editorAnswers(exampleOpening({ content: changed, ...opening })),
      'playback:song-preview': async (_slideId, edit) =>
        preparedEdit(edit, { audioBackdrop: backdrop }, await silentSound()),
      'files:get-by-id': () =>
        downloadedFile({ file_id: 'night', media_type: 'video', status: 'completed', preview_image_path: night }),
      ...answers,
    },
    // After 50 rounds without a title the wait just ends, and the first press that finds no button
    // throws.
    async act(page, frame) {
      // The song is open once its title is drawn.
      for (let waited = 0; waited < 50 && !page.querySelector('.qx-editor-stage')?.textContent; waited += 1) {
        await settled(100);
      }
      await settled();
      for (const name of press) {
        // Looked up again for each press, because a press can open another dialog. The last open
        // one in the document is used, so the second “Save” in `trouble` is sought in the dialog
        // that the first one opened.
        const dialog = [...page.querySelectorAll('dialog[open]')].at(-1);
        const buttons = [...(dialog?.querySelectorAll<HTMLElement>('button, label') ?? [])];
        // An exact name goes first: “D” must not land on “Db”. The start of the text is the second
        // try, for buttons that show a value after their name.
        const named =
          buttons.find((button) => name === (button.ariaLabel ?? button.textContent)) ??
          buttons.find((button) => button.textContent?.startsWith(name));
        if (!named) throw new Error(`Nothing is called ${name}`);
        named.click();
        await settled(300);
      }
      await more.act?.(page, frame);
    },
  };
}

export default {
  edit: () => editor({ press: ['Show Verse 1'] }),
  // `opening` replaces the content as a whole, so the unchanged parts have to be spread in again.
  empty: () => editor({ opening: { content: { ...changed, arrangement: { ...changed.arrangement, items: [] } } } }),
  mixer: () => editor({ press: ['Show Verse 1', 'Mixer', 'Vocals, show stems'] }),
  key: () => editor({ press: ['Key & Tempo', 'D'] }),
  background: () => editor({ press: ['Background', 'Change'] }),
  // The file that is on its way has the id of the song's own motion background, which ties the
  // download to it.
  arriving: () =>
    editor({
      opening: { content: exampleContent },
      press: ['Background'],
      answers: {
        'dm:get-all-downloads': () =>
          allDownloads({
            downloading: [downloadedFile({ file_id: motionFileId, status: 'downloading', progress: 40 })],
          }),
      },
    }),
  // The bridge refuses the save, so the picture shows the editor after a failed attempt.
  trouble: () =>
    editor({
      opening: { mixes: { hasSimple: true, hasFull: false } },
      press: ['Mixer', 'Save', 'Just this playlist', 'Save'],
      answers: { 'pl:song-save-edit': () => ({ kind: 'refused', reason: 'notStored' }) },
    }),
  missing: () =>
    editor({
      opening: { mixes: { hasSimple: true, hasFull: false }, songDownloads: 'light', content: exampleContent },
      press: ['Mixer', 'Full mixer'],
      answers: { 'full-mix:download': () => false },
    }),
  'on-air': () => editor({ onAir, press: ['Show Chorus'] }),
  held: () => editor({ onAir, press: ['Key & Tempo'] }),
  display: () => editor({ opensAt: 'display', press: ['Lyrics', 'Chords'] }),
  save: () => editor({ press: ['Save', 'Save as a new arrangement'] }),
  leave: () => editor({ press: ['Key & Tempo', 'Db', 'Cancel'] }),
} satisfies Pictures;
