/*
 * Offers the ways to fill one gap: choosing a song or slide, and pasting when the store's
 * clipboard holds something. The place is handed on untouched, so the caller alone decides where
 * the new slide goes.
 */
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../../editor';
import type { InsertPlace } from '../../facts/insert-place';

/** What can come into a gap of the running order; seen when the gap is pointed at. */
export function InsertButtons({ place, label }: { readonly place: InsertPlace; readonly label: string }) {
  // Both are taken off the store and called bare, so they must keep working without it as their
  // `this`.
  const { openPicker, pasteSlide } = usePlaylistsStore();
  const canPaste = usePlaylists(({ clipboard }) => clipboard !== null);
  const spell = useSpell();
  return (
    <div className="qx-insert">
      <Button variant="inline" title={spell(label)} onClick={() => openPicker({ place })}>
        <Icon name="plus" />
        <span>
          <Spell>{label}</Spell>
        </span>
      </Button>
      {canPaste && (
        <Button variant="inline" title={spell('Paste slide')} onClick={() => pasteSlide(place)}>
          <Icon name="paste" />
          <span>
            <Spell>Paste slide</Spell>
          </span>
        </Button>
      )}
    </div>
  );
}
