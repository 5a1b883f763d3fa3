/*
 * Asks how chords are shown, and then only what that answer makes relevant: the style for corner
 * chords, the capo for any chords at all. Each value comes from the props and each pick goes
 * straight to the parent, whose next display decides which rows remain.
 */
import { useId } from 'react';
import type { LyricDisplay } from '../../../../shared/songs/lyrics/lyric-choices';
import { CapoStepper, type CapoStepperProps } from '../controls/capo-stepper';
import { CHORD_MODE_OPTIONS, MUSICIANS_VIEW_OPTIONS, PillChoice } from '../controls/choices/tab-pills';
import { OptionRow } from '../controls/option-row';

/** How the musicians read a song. What a choice doesn't need isn't asked. */
export function ChordRows({
  display,
  capo,
  onPick,
}: {
  readonly display: LyricDisplay;
  readonly capo: CapoStepperProps;
  /**
   * Gets only the field that was picked, so the caller has to merge it into the display it holds.
   */
  readonly onPick: (picked: Partial<LyricDisplay>) => void;
}) {
  // Keeps the names of the two choices apart from those of another ChordRows in the same window.
  const name = useId();
  // 'off' leaves the first row alone, 'corner' brings all three, and any other value brings Chords
  // and Capo. Hiding a row doesn't clear its value.
  return (
    <>
      <OptionRow label="Chords">
        <PillChoice
          name={`${name}-chords`}
          label="Chords"
          options={CHORD_MODE_OPTIONS}
          value={display.chords}
          onSelect={(chords) => onPick({ chords })}
        />
      </OptionRow>
      {display.chords === 'corner' && (
        <OptionRow label="Style">
          <PillChoice
            name={`${name}-style`}
            label="Style"
            options={MUSICIANS_VIEW_OPTIONS}
            value={display.musiciansView}
            onSelect={(musiciansView) => onPick({ musiciansView })}
          />
        </OptionRow>
      )}
      {display.chords !== 'off' && (
        <OptionRow label="Capo">
          <CapoStepper {...capo} />
        </OptionRow>
      )}
    </>
  );
}
