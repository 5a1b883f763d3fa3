/*
 * Lets the operator choose a background, from the song's own looks at the top or from the picker's
 * stock and colours below. Both paths end in one function that writes the background to the edit
 * and closes the picker. A picked item is first turned into the stored form, while a look brings
 * its stored form along.
 */
import { normaliseHex } from '../../../../../../shared/slides/look/background-value';
import type { SongBackground } from '../../../../../../shared/slides/look/song-background';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { ChoosingPicker } from '../../../picker/slide-picker';
import type { PickedItem } from '../../../playlists/editor';
import { lookOf, looksOf } from '../../facts/background';
import { useEditor } from '../editor-context';
import { BackgroundStill, DefaultBadge } from './background-card';
import { useShownBackground } from './use-background';

/** In the options' place: the looks that the song comes with, and all else that can lie behind its words. */
export function BackgroundPicker({ onClose }: { readonly onClose: () => void }) {
  const { song } = useEditor();
  // Null is a real choice here: a look may be stored as null. Picked items that give null are
  // stopped in take(), so they can't clear the background by mistake.
  function choose(background: SongBackground | null): void {
    song.change({ background });
    onClose();
  }
  // An item that can't serve as a background changes nothing and leaves the picker open.
  function take(item: PickedItem): void {
    const background = backgroundOf(item);
    // It is seen by its poster until it is here.
    if (background) choose(background);
  }
  return (
    <ChoosingPicker
      title="Choose background"
      header={<Looks onChoose={choose} />}
      errand={{ types: ['image', 'video', 'color'], sources: ['stock', 'colour'], onSelect: take }}
      onClose={onClose}
    />
  );
}

/**
 * Pictures and films are kept by their file id, colours by their normalised hex in the same id
 * field: an image with fileId 'a1' becomes { type: 'image', id: 'a1' }. Any other type, or a
 * colour that normaliseHex gives no value for, ends as null.
 */
function backgroundOf(item: PickedItem): SongBackground | null {
  if (item.type === 'video' || item.type === 'image') return { type: item.type, id: item.fileId };
  const colour = item.type === 'color' ? normaliseHex(item.colour) : null;
  return colour ? { type: 'color', id: colour } : null;
}

function Looks({ onChoose }: { readonly onChoose: (background: SongBackground | null) => void }) {
  const { opening } = useEditor();
  const looks = looksOf(opening.song, opening.standardColour);
  // The radios compare each look with this by identity, so it must be an object out of the same
  // looks array; a copy would leave them all unchecked. It is null for a background from
  // elsewhere, and then no look is checked.
  const chosen = lookOf(looks, useShownBackground());
  const spell = useSpell();
  // Each button draws look.shown but hands on look.stored, as the two can differ. Titles serve as
  // keys and so must be unique within a song. With capture off, showing the list doesn't set off
  // the taking of stills.
  return (
    <section className="qx-song-looks">
      <h3 className="qx-caption">
        <Spell>Default backgrounds</Spell>
      </h3>
      <div className="qx-pictures" role="radiogroup" aria-label={spell('Default backgrounds')}>
        {looks.map((look) => (
          <button
            key={look.title}
            type="button"
            role="radio"
            aria-checked={look === chosen}
            onClick={() => onChoose(look.stored)}
          >
            <span className="qx-poster">
              <BackgroundStill background={look.shown} capture={false} />
              <DefaultBadge />
            </span>
            <Spell>{look.title}</Spell>
          </button>
        ))}
      </div>
    </section>
  );
}
