/*
 * Lets a song be moved in key by pills and in tempo by a slider, and says why when neither may be
 * touched. Both values are held by the parent: a press or a move reports the new one, and the
 * controls show it when it comes back in the props. The section is the same fields under a panel
 * title.
 */
import { SONG_EDITOR_COPY } from '../../../../shared/customer-copy/songs';
import { KEY_OFFSETS, TEMPO_PERCENT_MAX, TEMPO_PERCENT_MIN } from '../../../../shared/timing/key-tempo';
import { keyChoice, tempoReadout } from '../../../../shared/words/key-words';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { TabPill, TabPills } from '../controls/choices/tab-pills';
import { RangeSlider } from '../controls/range-slider';
import { PanelSection } from './panel';

export interface KeyTempoSectionProps {
  /** As recorded. */
  readonly songKey: string | null;
  /** Semitones. */
  readonly keyOffset: number;
  /**
   * Gets the offset from the recording itself, not a step from the present key: pressing the pill
   * for 2 while 1 is lit reports 2.
   */
  readonly onKeyOffset: (offset: number) => void;
  /** Whole per cent from the recording. */
  readonly tempoPercent: number;
  /**
   * Gets the slider's number as it stands, in the same unit as tempoPercent, so nothing is
   * converted on the way.
   */
  readonly onTempoPercent: (percent: number) => void;
  /** The room hears the song: neither may move under it. */
  readonly held?: boolean;
}

/** How far a song is played from the key and the tempo of its recording. */
export const KeyTempoSection = (fields: KeyTempoSectionProps) => (
  <PanelSection title="Key & Tempo">
    <KeyTempoFields {...fields} />
  </PanelSection>
);

/**
 * The fields without a section around them, for a place that has its own title. With held, the
 * pills and the slider are disabled but still show their values, and a line below gives the
 * reason.
 */
export function KeyTempoFields({
  songKey,
  keyOffset,
  onKeyOffset,
  tempoPercent,
  onTempoPercent,
  held = false,
}: KeyTempoSectionProps) {
  // Attributes such as aria-label take a string, so they use this function where visible words use
  // the Spell element.
  const spell = useSpell();
  // A pill for which keyChoice has no words reads 0. The slider's spoken value falls back to 0% in
  // the same way, while the visible readout has no such fallback.
  return (
    <>
      <div className="qx-level">
        <span>
          <Spell>Key</Spell>
        </span>
        <TabPills fill ariaLabel={spell('Transpose key')}>
          {KEY_OFFSETS.map((offset) => (
            <TabPill
              key={offset}
              active={offset === keyOffset}
              ariaPressed={offset === keyOffset}
              disabled={held}
              onClick={() => onKeyOffset(offset)}
            >
              {keyChoice(songKey ?? '', offset) || '0'}
            </TabPill>
          ))}
        </TabPills>
        <Ends low="Lower" high="Higher" />
      </div>
      <div className="qx-level">
        <span>
          <Spell>Tempo</Spell>
        </span>
        <RangeSlider
          min={TEMPO_PERCENT_MIN}
          max={TEMPO_PERCENT_MAX}
          value={tempoPercent}
          disabled={held}
          aria-label={spell('Tempo')}
          aria-valuetext={tempoReadout(tempoPercent) || '0%'}
          onChange={({ currentTarget }) => onTempoPercent(currentTarget.valueAsNumber)}
        />
        <span>{tempoReadout(tempoPercent)}</span>
        <Ends low="Slower" high="Faster" />
      </div>
      {held && (
        <p className="qx-detail">
          <Spell>{SONG_EDITOR_COPY.keyTempoHeld}</Spell>
        </p>
      )}
    </>
  );
}

/**
 * Names the two ends of the scale above it. The words are passed in English and spelled here.
 */
const Ends = ({ low, high }: { readonly low: string; readonly high: string }) => (
  <span className="qx-ends">
    <span>
      <Spell>{low}</Spell>
    </span>
    <span>
      <Spell>{high}</Spell>
    </span>
  </span>
);
