/*
 * Draws the first step of the audio setup: a radio card for each layout, the speaker layout, and a
 * menu for the main output where the rig is an interface with outputs to offer. The checked card
 * comes from the rig in `setup` and a choice goes straight to the store, so the step holds no
 * state of its own.
 */
import { useId } from 'react';
import { RadioCardList, RadioCardRadio } from '../../../../../kit/controls/choices/radio-cards';
import { Spell, useSpell } from '../../../../../window/spelling/spelling';
import { MAIN_MENU, offersInterface } from '../../facts/choices';
import { AUDIO_SETUP_COPY, LAYOUTS } from '../../facts/copy';
import { OutputSelect } from '../output-select';
import type { Setup } from '../setup';
import { SpeakerLayout } from '../speaker-layout';
import { Step } from './step';

const TITLE = 'How is this computer plugged in?';

export function PluggedStep({ setup }: { readonly setup: Setup }) {
  const { store, rig, device, isHeld } = setup;
  const name = useId();
  // Without such outputs the interface card can't be newly chosen and a line says why. A rig
  // already on 'interface' is exempt from that rule, so its card isn't greyed out while checked,
  // but the output menu below is left out all the same.
  const hasOutputs = offersInterface(device.outputs);
  return (
    <Step number={1} title={TITLE}>
      <RadioCardList role="radiogroup" ariaLabel={useSpell()(TITLE)}>
        {LAYOUTS.map(({ layout, caption, ...card }) => (
          <RadioCardRadio
            key={layout}
            {...card}
            name={name}
            value={layout}
            description={caption}
            checked={rig.layout === layout}
            disabled={isHeld || (layout === 'interface' && !hasOutputs && rig.layout !== layout)}
            // The rest of the rig is kept for when this layout is chosen again.
            onSelect={() => void store.changeRig({ layout })}
          />
        ))}
      </RadioCardList>
      {!hasOutputs && (
        <p>
          <Spell>{AUDIO_SETUP_COPY.interfaceNeedsOutputs}</Spell>
        </p>
      )}
      <SpeakerLayout setup={setup} />
      {rig.layout === 'interface' && hasOutputs && (
        <OutputSelect
          setup={setup}
          menu={MAIN_MENU}
          label="Everything else plays on"
          description="Videos, pads, pre-service music, your own media and previews. Multitrack songs play here too, unless you move them in the last step."
        />
      )}
    </Step>
  );
}
