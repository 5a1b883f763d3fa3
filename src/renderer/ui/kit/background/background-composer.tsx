/*
 * Edits the fill of a surface: a colour, or in a slideshow also none. Two readings of the value
 * run side by side: the stored one decides which pill is pressed and is what gets changed, while
 * `shownFill` decides which colour or notice is drawn. Changes pass through `toColour`, which also
 * remembers the colour for other slides.
 */
import {
  type BackgroundValue,
  DEFAULT_FILL_COLOUR,
  shownFill,
  toNone,
} from '../../../../shared/slides/look/background-value';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { TabPill, TabPills } from '../controls/choices/tab-pills';
import { ColourChoice } from './colour-choice';
import { toColour } from './fill-colour';

export interface BackgroundComposerProps {
  readonly value: BackgroundValue;
  readonly onChange: (value: BackgroundValue) => void;
  /** Its slides may be without a fill: the slideshow's own background shows through them. */
  readonly inSlideshow?: boolean;
  /**
   * Matters only to what is shown: in a slideshow, a slide with no fill and no text is drawn with
   * black chosen, one with text gets the notice.
   */
  readonly hasText?: boolean;
}

/** The colour of a surface. */
export function BackgroundComposer({ value, onChange, inSlideshow = false, hasText = false }: BackgroundComposerProps) {
  const spell = useSpell();
  const { kind, colour } = shownFill(value, inSlideshow, hasText);
  // Taken from the stored value, since a fill of none may be shown as a colour: None then stays
  // pressed while the swatches are drawn too.
  const isNone = value.kind === 'none';
  return (
    <>
      {inSlideshow && (
        <TabPills fill ariaLabel={spell('Background fill')}>
          {/* Stored without its colour, it finds that one again as the last. */}
          <TabPill active={isNone} ariaPressed={isNone} onClick={() => onChange(toNone(toColour(value)))}>
            <Spell>None</Spell>
          </TabPill>
          <TabPill active={!isNone} ariaPressed={!isNone} onClick={() => onChange(toColour(value))}>
            <Spell>Colour</Spell>
          </TabPill>
        </TabPills>
      )}
      {kind === 'none' && inSlideshow && (
        <p className="qx-detail">
          <Spell>The slideshow's background will show through</Spell>
        </p>
      )}
      {kind !== 'none' && (
        <ColourChoice
          value={colour}
          otherwise={DEFAULT_FILL_COLOUR}
          presetsLabel="Colour presets"
          customLabel="Custom colour"
          onPick={(picked) => onChange(toColour(value, picked))}
        />
      )}
    </>
  );
}
