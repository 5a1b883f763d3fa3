/*
 * Lays out the time settings of the open slide: automatic advance for stills, and looping for
 * media. Switches in the form decide which number fields are drawn, so a field that has no effect
 * in the current mode stays out of sight.
 */
import { NumberOption } from '../../../../kit/panel/number-option';
import { PanelSection, SwitchField } from '../../../../kit/panel/panel';
import { Spell } from '../../../../window/spelling/spelling';
import { loopNotice } from '../../facts/form/loop-notice';
import { useOpenSlide } from './open-slide';

/** How long a still shows, and whether it waits for the operator. */
export function Timing() {
  const { form, change } = useOpenSlide();
  // The seconds field is drawn only while the slide advances by itself, with a minimum of 1.
  // Switching off sends `autoAdvance` alone, so `frameDuration` is not part of that change.
  return (
    <PanelSection title="Timing">
      <SwitchField
        label="Advance automatically"
        help="When off, this slide stays on screen until you advance"
        checked={form.autoAdvance}
        onChange={(autoAdvance) => change({ autoAdvance })}
      />
      {form.autoAdvance && (
        <NumberOption
          label="Display for (seconds)"
          placeholder="30"
          min={1}
          value={form.frameDuration}
          onChange={(frameDuration) => change({ frameDuration })}
        />
      )}
    </PanelSection>
  );
}

export function Loop() {
  const { row, form, change } = useOpenSlide();
  // Worked out from the form as well as the row, so it is fresh on each render after an edit. It
  // is shown only inside the open loop block.
  const notice = loopNotice(form, row);
  // The switches are nested: the duration field needs both `loopMedia` and `loopSetDuration` on.
  // The crossfade moves in half seconds and has a maximum of 10.
  return (
    <PanelSection title="Loop">
      <SwitchField label="Loop media" checked={form.loopMedia} onChange={(loopMedia) => change({ loopMedia })} />
      {form.loopMedia && (
        <>
          <NumberOption
            label="Loop crossfade (seconds)"
            step={0.5}
            max={10}
            placeholder="0"
            value={form.loopCrossfade}
            onChange={(loopCrossfade) => change({ loopCrossfade })}
          />
          {notice && (
            <p className="qx-detail qx-tone-warning" role="status">
              <Spell>{notice}</Spell>
            </p>
          )}
          <SwitchField
            label="Set total duration"
            checked={form.loopSetDuration}
            onChange={(loopSetDuration) => change({ loopSetDuration })}
          />
          {form.loopSetDuration && (
            <NumberOption
              label="Duration (seconds)"
              min={1}
              value={form.loopDuration}
              onChange={(loopDuration) => change({ loopDuration })}
            />
          )}
        </>
      )}
    </PanelSection>
  );
}
