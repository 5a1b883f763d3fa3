/*
 * Offers the ways to fit a picture to the screen as pills, with a sentence below that explains the
 * chosen one. The owner holds the value; a press only reports the new fit.
 */
import { imageFitLabel } from '../../../../shared/playlists/editor/backdrop-display';
import { IMAGE_FITS, type ImageFit } from '../../../../shared/slides/look/appearance';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { TabPill, TabPills } from '../controls/choices/tab-pills';

/**
 * Shared with the card, which draws it as a visible heading, while here it names the group for a
 * screen reader.
 */
export const IMAGE_DISPLAY_LABEL = 'Image display';

/**
 * Keyed by the type, so a new fit won't compile until it has its sentence.
 */
const HELP: Readonly<Record<ImageFit, string>> = {
  contain: 'The whole image is visible, with bars where it does not fill the screen.',
  cover: 'The image fills the screen; the edges are cropped.',
  fill: 'The image is stretched to fill the screen, changing its shape.',
};

/** How a picture takes its place on the screen. */
export function ImageFitChoice({
  value,
  onChange,
}: {
  readonly value: ImageFit;
  readonly onChange: (fit: ImageFit) => void;
}) {
  return (
    <>
      <TabPills fill ariaLabel={useSpell()(IMAGE_DISPLAY_LABEL)}>
        {IMAGE_FITS.map((fit) => (
          <TabPill key={fit} active={fit === value} ariaPressed={fit === value} onClick={() => onChange(fit)}>
            {imageFitLabel(fit)}
          </TabPill>
        ))}
      </TabPills>
      <p className="qx-detail">
        <Spell>{HELP[value]}</Spell>
      </p>
    </>
  );
}
