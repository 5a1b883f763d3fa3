/*
 * Shows the background that the edit has now, marks it when it is one of the song's own looks, and
 * offers the ways to another. Undo writes to the edit directly, while Change only calls onChoose,
 * and the parent then puts the picker in the options' place. The still and the badge are exported
 * because the picker draws its looks with them too.
 */
import { type ShownBackground, shownBackground } from '../../../../../../shared/slides/look/song-background';
import { sameBackground } from '../../../../../../shared/songs/look/standard-look';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { useBackgroundLook } from '../../../../kit/stills/use-stills';
import { Spell } from '../../../../window/spelling/spelling';
import { lookOf, looksOf } from '../../facts/background';
import { useEditor } from '../editor-context';
import { OptionCard } from './option-card';
import { useArrival, useBackgroundCaption, useShownBackground } from './use-background';

export function BackgroundCard({ onChoose }: { readonly onChoose: () => void }) {
  const { opening, song } = useEditor();
  const shown = useShownBackground();
  const caption = useBackgroundCaption();
  // Both sides are compared as they are shown, since a stored background can be null and then says
  // nothing about the picture. Undo in turn writes back the stored value, so a null from the
  // opening stays null and isn't frozen into the background it stood for.
  const isOpened = sameBackground(shown, shownBackground(opening.content, opening.song));
  // lookOf answers null when the shown background is none of the song's looks, such as a picture
  // picked from elsewhere; the badge is then left out.
  const isLook = lookOf(looksOf(opening.song, opening.standardColour), shown) !== null;
  return (
    <OptionCard icon="image" title="Background" subtitle={caption}>
      <div className="qx-poster">
        <BackgroundStill background={shown} />
        {isLook && <DefaultBadge />}
        <ArrivalPill background={shown} />
      </div>
      <div className="qx-ways-back">
        {!isOpened && (
          <Button
            variant="ghost"
            className="qx-way-back"
            onClick={() => song.change({ background: opening.content.background })}
          >
            <Icon name="rotate-left" />
            <span>
              <Spell>Undo</Spell>
            </span>
          </Button>
        )}
        <Button variant="tinted" className="qx-way-back" onClick={onChoose}>
          <Icon name="rotate" />
          <span>
            <Spell>Change</Spell>
          </span>
        </Button>
      </div>
    </OptionCard>
  );
}

/**
 * Draws the poster, with the plain colour as what stands in when no poster can be shown. If there
 * is no fill either, nothing is given to stand in.
 */
export function BackgroundStill({
  background,
  capture = true,
}: {
  readonly background: ShownBackground;
  /** Takes a still of a film that has none yet. */
  readonly capture?: boolean;
}) {
  const { posterUrl, fill } = useBackgroundLook(background, { capture });
  return (
    <ReadablePicture
      sources={[posterUrl]}
      otherwise={fill && <span className="qx-poster-fill" style={{ backgroundColor: fill }} />}
    />
  );
}

/**
 * Hidden from screen readers, so in the picker a look's button is named by its title alone and not
 * by "Default" before it.
 */
export const DefaultBadge = () => (
  <span className="qx-on-picture" aria-hidden="true">
    <Spell>Default</Spell>
  </span>
);

/** While a background that was chosen is still on its way. */
export function ArrivalPill({ background }: { readonly background: ShownBackground }) {
  // Both icon and words must be there for the pill to show. The value 'spinner' is drawn by a
  // styled span; any other is passed to Icon as a name.
  const { icon, words } = useArrival(background);
  if (!icon || !words) return null;
  return (
    <span className="qx-on-picture" role="status">
      {icon === 'spinner' ? <span className="qx-spinner" aria-hidden="true" /> : <Icon name={icon} />}
      <Spell>{words}</Spell>
    </span>
  );
}
