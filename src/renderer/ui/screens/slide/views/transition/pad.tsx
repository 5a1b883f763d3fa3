/*
 * Draws the settings of a pad that bridges two slides, or a notice in their place. The facts about
 * both slides are loaded first; a notice drawn from them decides whether the settings appear at
 * all. Within the settings, the form supplies what is shown and partial changes go back to its
 * owner, while the connectors store handles the two steps that go by the slide's id: settling a
 * pad without a mode and picking a backdrop.
 */
import { useEffect } from 'react';
import { AUTO_PAD_MODE_COPY } from '../../../../../../shared/customer-copy/running-order';
import { PAD_PURPOSE_COPY, PAD_PURPOSES } from '../../../../../../shared/pads/pad-purpose';
import type { TransitionFacts } from '../../../../../../shared/playlists/editor/connectors/transition-facts';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { RadioCard, RadioCardList } from '../../../../kit/controls/choices/radio-cards';
import { Icon } from '../../../../kit/controls/icon';
import { NumberOption } from '../../../../kit/panel/number-option';
import { PanelSection } from '../../../../kit/panel/panel';
import { useCardPreviews } from '../../../../kit/preview/use-card-previews';
import { KeyTile } from '../../../../kit/rows/key-tile';
import { NO_WORDS, TextOverlayFields } from '../../../../kit/words/text-overlay-fields';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import {
  PAD_HOLD_SEC,
  PAD_TOTAL_SEC,
  shownPurpose,
  USUAL_HOLD_SEC,
  USUAL_TOTAL_SEC,
  withPurpose,
} from '../../facts/connector/pad-form';
import { padNotice } from '../../facts/connector/pad-notice';
import { useSlideStore } from '../../state/slide-store';
import { Backdrop } from '../backdrop';
import type { ConnectorFieldsProps } from './crossfade';
import { useTransitionFacts } from './use-transition-facts';

/**
 * next may be null, when no slide follows; the facts and the notice both take it as it is.
 */
interface PadProps extends ConnectorFieldsProps {
  readonly row: SlideRow;
  readonly next: SlideRow | null;
}

/** The pad that leads from one slide's key into the next one's, or why there is nothing to lead. */
export function Pad({ row, next, ...fields }: PadProps) {
  // Nothing is drawn until the facts are there, so neither a notice nor the settings can flash up
  // on a guess.
  const facts = useTransitionFacts(row, next);
  if (!facts) return null;
  // A notice replaces the settings altogether, so PadSettings, and the effect in it that settles
  // the mode, runs only when there is none.
  const notice = padNotice(facts, row, next);
  if (!notice) return <PadSettings row={row} facts={facts} {...fields} />;
  // A warning gets the alert role, which screen readers announce at once; any other tone is a
  // status, which waits its turn.
  const isWarning = notice.tone === 'warning';
  return (
    <div className={`qx-notice qx-offer qx-tone-${notice.tone}`} role={isWarning ? 'alert' : 'status'}>
      <Icon name={isWarning ? 'triangle-exclamation' : 'circle-info'} />
      <div className="qx-row-words">{notice.text}</div>
    </div>
  );
}

/**
 * Keyed by purpose, and looked up for each entry of PAD_PURPOSES, so a new purpose needs an icon
 * here too.
 */
const PURPOSE_ICONS = { talk: 'microphone', link: 'link' } as const;
const MODES = [
  { mode: 'hold', icon: 'hand' },
  { mode: 'timed', icon: 'clock' },
] as const;

function PadSettings({ row, facts, form, change }: Omit<PadProps, 'next'> & { readonly facts: TransitionFacts }) {
  const spell = useSpell();
  const { connectors } = useSlideStore();
  const previews = useCardPreviews('playlists');
  const { padMode } = form;
  // A null mode means that none has been settled for this pad, and opening its settings is enough
  // to have that done. The effect runs again if the slide or the mode changes, and does nothing
  // once a mode is there.
  useEffect(() => {
    if (padMode === null) connectors.settlePad(row.id);
  }, [connectors, row.id, padMode]);
  const purpose = shownPurpose(form);
  // Chooses which number field is shown: the total time, or the time before the key change. A null
  // mode counts as hold, in step with the card marked active below. The warning about the minimum
  // also needs timed mode: a total of "7" parses to 7 and brings it up, while an empty field
  // parses to NaN, which is never less than the minimum, so no warning shows.
  const isTimed = padMode === 'timed';
  // Pressing the purpose that is already active sends nothing, so withPurpose is applied only on a
  // real switch. A press on a mode card always sends its mode, even for the hold card while the
  // mode is still null.
  return (
    <>
      <PadKeys facts={facts} />
      <PanelSection title="Pad type">
        <RadioCardList ariaLabel={spell('Pad type')}>
          {PAD_PURPOSES.map((each) => (
            <RadioCard
              key={each}
              icon={PURPOSE_ICONS[each]}
              title={PAD_PURPOSE_COPY[each].title}
              description={PAD_PURPOSE_COPY[each].summary}
              active={each === purpose}
              onClick={() => each !== purpose && change(withPurpose(each))}
            />
          ))}
        </RadioCardList>
      </PanelSection>
      <PanelSection title="Mode">
        <RadioCardList ariaLabel={spell('Pad mode')}>
          {MODES.map(({ mode, icon }) => (
            <RadioCard
              key={mode}
              icon={icon}
              title={AUTO_PAD_MODE_COPY[mode].label}
              description={AUTO_PAD_MODE_COPY[mode].description}
              active={mode === (padMode ?? 'hold')}
              onClick={() => change({ padMode: mode })}
            />
          ))}
        </RadioCardList>
        {isTimed ? (
          <NumberOption
            label="Total time (seconds)"
            {...PAD_TOTAL_SEC}
            step={5}
            placeholder={String(USUAL_TOTAL_SEC)}
            value={form.padTotal}
            onChange={(padTotal) => change({ padTotal })}
          />
        ) : (
          <NumberOption
            label="Time before key change (seconds)"
            help="Loops second key until you advance"
            {...PAD_HOLD_SEC}
            placeholder={String(USUAL_HOLD_SEC)}
            value={form.padHold}
            onChange={(padHold) => change({ padHold })}
          />
        )}
        {isTimed && Number.parseInt(form.padTotal, 10) < PAD_TOTAL_SEC.min && (
          <p className="qx-detail qx-tone-warning" role="status">
            <Spell>Minimum is 10 seconds — values below this will be saved as 10s.</Spell>
          </p>
        )}
      </PanelSection>
      <Backdrop
        value={form.padBackground}
        words={form}
        previews={previews}
        onPick={() => connectors.pickBackdrop(row.id, form.padBackground)}
        onChange={(padBackground) => change({ padBackground })}
      />
      <TextOverlayFields value={form} onChange={change} onRemove={() => change(NO_WORDS)} />
    </>
  );
}

/**
 * Shows the two keys side by side, the one the pad leaves and the one it arrives at, each with a
 * warning when its audio is missing.
 */
function PadKeys({
  facts: { outgoingKey, outgoingBinding, incomingKey, thumbnails, missingPads },
}: {
  readonly facts: TransitionFacts;
}) {
  // With no key known beforehand and a binding of 'runtime', the tile reads Auto and the caption
  // says Key. A null key with another binding leaves the caption empty.
  const isAuto = outgoingKey === null && outgoingBinding === 'runtime';
  const spell = useSpell();
  // A null key can't be looked up among the missing pads, so it never brings a warning.
  const warningOf = (key: string | null) => (key && missingPads.includes(key) ? spell('Pad audio missing') : null);
  return (
    <PanelSection title="Pad configuration">
      <div className="qx-pad-keys">
        <figure>
          <KeyTile
            size="panel"
            picture={thumbnails.outgoing}
            word={isAuto ? 'Auto' : null}
            warning={warningOf(outgoingKey)}
          />
          <figcaption>{isAuto ? spell('Key') : outgoingKey}</figcaption>
        </figure>
        <Icon name="arrow-right" />
        <figure>
          <KeyTile size="panel" picture={thumbnails.incoming} warning={warningOf(incomingKey)} />
          <figcaption>{incomingKey}</figcaption>
        </figure>
      </div>
    </PanelSection>
  );
}
