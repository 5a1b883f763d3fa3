/*
 * Draws the fields for a crossfade between two slides: its duration and, behind a switch, separate
 * times for fading out and in. It holds no state: values come from the form, and each field
 * reports only what it changed. The limits come from the shared form facts, spread into the number
 * fields.
 */
import { NumberOption } from '../../../../kit/panel/number-option';
import { PanelSection, SwitchField } from '../../../../kit/panel/panel';
import { type ConnectorForm, FADE_SEC, OVERLAP_SEC, USUAL_OVERLAP_SEC } from '../../facts/connector/connector-form';

/**
 * Shared with the pad's fields. A change is partial, so whoever owns the form must merge it into
 * what is there.
 */
export interface ConnectorFieldsProps {
  readonly form: ConnectorForm;
  readonly change: (change: Partial<ConnectorForm>) => void;
}

/**
 * Switching the advanced settings off hides both fades but sends nothing except ownFades, so this
 * component doesn't clear the times entered.
 */
export const Crossfade = ({ form, change }: ConnectorFieldsProps) => (
  <PanelSection title="Crossfade settings">
    <NumberOption
      label="Crossfade duration (seconds)"
      help="How long the crossfade lasts"
      {...OVERLAP_SEC}
      step={0.5}
      placeholder={String(USUAL_OVERLAP_SEC)}
      value={form.overlap}
      onChange={(overlap) => change({ overlap })}
    />
    <SwitchField
      label="Advanced crossfade settings"
      checked={form.ownFades}
      onChange={(ownFades) => change({ ownFades })}
    />
    {form.ownFades && (
      <>
        <NumberOption
          label="Fade out duration (seconds)"
          help="Duration of outgoing slide fade (0 = instant)"
          {...FADE_SEC}
          step={0.5}
          placeholder="Same as crossfade duration"
          value={form.fadeOut}
          onChange={(fadeOut) => change({ fadeOut })}
        />
        <NumberOption
          label="Fade in duration (seconds)"
          help="Duration of incoming slide fade (0 = instant)"
          {...FADE_SEC}
          step={0.5}
          placeholder="Same as crossfade duration"
          value={form.fadeIn}
          onChange={(fadeIn) => change({ fadeIn })}
        />
      </>
    )}
  </PanelSection>
);
