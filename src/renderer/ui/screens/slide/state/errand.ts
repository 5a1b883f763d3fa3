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
