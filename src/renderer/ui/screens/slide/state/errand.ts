import {
  BACKGROUND_NONE,
  type BackgroundValue,
  colourBackground,
  fileBackground,
  normaliseHex,
} from '../../../../../shared/slides/look/background-value';
import type { TextOverlay } from '../../../../../shared/slides/look/text-overlay';
import type { PickerErrand, PlaylistsStore, Selection } from '../../playlists/editor';

/** Opens the picker for something that is there already. Each way out of it leads back to that. */
export function sendToPicker(playlists: PlaylistsStore, from: Selection, title: string, errand: PickerErrand): void {
  const back = () => playlists.select(from);
  playlists.openPicker({
    place: null,
    title,
    errand: {
      onClose: back,
      ...errand,
      // Back on its panel first: what was chosen shows there while it comes.
      onSelect(item) {
        back();
        errand.onSelect(item);
      },
    },
  });
}

/** The same for what lies behind it. `put` takes the words, too, that a colour was chosen with. */
export function pickBackdrop(
  playlists: PlaylistsStore,
  from: Selection,
  before: BackgroundValue,
  put: (backdrop: BackgroundValue, words: TextOverlay | null) => void,
  { title = 'Change background', ...errand }: Partial<PickerErrand> & { readonly title?: string } = {},
): void {
  sendToPicker(playlists, from, title, {
    types: ['image', 'video', 'color'],
    allowText: true,
    ...errand,
    onSelect(item) {
      if (item.type === 'audio') return;
      if (item.type !== 'color') return put(fileBackground(item.type, item.fileId, before), null);
      const colour = normaliseHex(item.colour);
      put(colour ? colourBackground(colour) : BACKGROUND_NONE, item.text);
    },
  });
}
