/*
 * Shows a button that opens a panel for key and tempo, with tabs for mixer and display when the
 * slide is a song. What is open and which tab is chosen live here, while key and tempo themselves
 * live in the playback store and change through the context's setters. A key is set at once by its
 * pill. The tempo is first held here as the slider is dragged, and reaches the store only when the
 * browser reports the change as finished.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { KEY_OFFSETS, TEMPO_PERCENT_MAX, TEMPO_PERCENT_MIN } from '../../../../../../shared/timing/key-tempo';
import { keyChoice, tempoReadout } from '../../../../../../shared/words/key-words';
import { Button } from '../../../../kit/controls/button';
import { TabPillRadio, TabPills } from '../../../../kit/controls/choices/tab-pills';
import { Icon } from '../../../../kit/controls/icon';
import { RangeSlider } from '../../../../kit/controls/range-slider';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { useLatest } from '../../../../window/tools/use-latest';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectKeyTempoLive } from '../../state/selectors';
import { SongDisplayTab, SongMixerTab } from '../song/song-tabs';
import './key-tempo.css';

const TABS = { keyTempo: 'Key & Tempo', mixer: 'Mixer', display: 'Display' } as const;
type Tab = keyof typeof TABS;

/** The key and tempo of what plays on its own, and all that a song has beside them. */
export function KeyTempoControls() {
  const isLive = usePlaybackStore(selectKeyTempoLive);
  const slideId = usePlaybackStore((state) => state.currentSlide?.id);
  // The slide's id as key makes a fresh panel for each slide: closed, on the first tab, with no
  // drag left over. Without it, going from a song's mixer to a slide that is no song would leave
  // the mixer open with no tabs to leave it by.
  return isLive && <Controls key={slideId} />;
}

function Controls() {
  const [isOpen, setIsOpen] = useState(false);
  const [tab, setTab] = useState<Tab>('keyTempo');
  const isSong = usePlaybackStore((state) => Boolean(state.currentSlide?.song));
  const spell = useSpell();
  return (
    <div className="qx-key-tempo">
      <Button
        variant="ghost"
        size="lg"
        className={`playback-keytempo-btn ${isOpen ? 'active' : ''}`.trimEnd()}
        data-cmd="toggle-keytempo"
        title={spell('Key & Tempo')}
        aria-label={spell('Key and tempo')}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        <Icon name="sliders" />
      </Button>
      {isOpen && (
        <div className="qx-key-tempo-panel" role="group" aria-label={spell('Key and tempo')} data-tab={tab}>
          {isSong && (
            <TabPills fill role="radiogroup" ariaLabel={spell('Song controls')}>
              {Object.entries(TABS).map(([value, label]) => (
                <TabPillRadio
                  key={value}
                  name="key-tempo-tab"
                  value={value}
                  checked={value === tab}
                  onSelect={() => setTab(value as Tab)}
                >
                  <Spell>{label}</Spell>
                </TabPillRadio>
              ))}
            </TabPills>
          )}
          {tab === 'keyTempo' && <KeyAndTempo />}
          {tab === 'mixer' && <SongMixerTab />}
          {tab === 'display' && <SongDisplayTab />}
        </div>
      )}
    </div>
  );
}

function KeyAndTempo() {
  const { setLiveKeyOffset, setLiveTempoPercent } = usePlayback();
  const musicKey = usePlaybackStore((state) => state.currentSlide?.musicKey ?? '');
  const keyOffset = usePlaybackStore((state) => state.keyOffset);
  const stored = usePlaybackStore((state) => state.tempoPercent);
  // The place of a drag under way, null when there is none. It wins over the stored tempo, so the
  // slider and the readout follow the hand while the sound stays as it was.
  const [dragged, setDragged] = useState<number | null>(null);
  const spell = useSpell();
  const percent = dragged ?? stored;
  return (
    <>
      <Part title="Key" ends={['Lower', 'Higher']}>
        <TabPills fill role="radiogroup" ariaLabel={spell('Transpose key')}>
          {KEY_OFFSETS.map((offset) => (
            <TabPillRadio
              key={offset}
              name="live-key"
              value={String(offset)}
              checked={offset === keyOffset}
              onSelect={() => setLiveKeyOffset(offset)}
            >
              {keyChoice(musicKey, offset)}
            </TabPillRadio>
          ))}
        </TabPills>
      </Part>
      <Part title="Tempo" readout={tempoReadout(percent)} ends={['Slower', 'Faster']}>
        <TempoSlider
          percent={percent}
          onDrag={setDragged}
          onCommit={(chosen) => {
            // Lets the store's tempo show again. If the dragged value stayed, it would cover every
            // later change made elsewhere.
            setDragged(null);
            setLiveTempoPercent(chosen);
          }}
        />
      </Part>
    </>
  );
}

/**
 * One titled section: the heading with its readout, the control, and the words for its two ends
 * beneath. Without a readout the span stays, empty.
 */
function Part({
  title,
  readout,
  ends: [low, high],
  children,
}: {
  readonly title: string;
  readonly readout?: string;
  readonly ends: readonly [low: string, high: string];
  readonly children: ReactNode;
}) {
  return (
    <section>
      <div className="qx-section-head">
        <h3 className="qx-caption">
          <Spell>{title}</Spell>
        </h3>
        <span>{readout}</span>
      </div>
      {children}
      <div className="qx-key-tempo-ends">
        <span>
          <Spell>{low}</Spell>
        </span>
        <span>
          <Spell>{high}</Spell>
        </span>
      </div>
    </section>
  );
}

/** The sound would waver through every place of a drag: it takes only the last one. */
function TempoSlider({
  percent,
  onDrag,
  onCommit,
}: {
  readonly percent: number;
  /**
   * Comes with each step of the slider, for showing only.
   */
  readonly onDrag: (percent: number) => void;
  /**
   * Comes with the browser's own change event, when the choice is made.
   */
  readonly onCommit: (percent: number) => void;
}) {
  const place = useRef<HTMLDivElement>(null);
  // The callback is a new function at each render of the parent. Read through this at the time of
  // the event, the newest one is called without the listener being put on again.
  const commit = useLatest(onCommit);
  const spell = useSpell();

  // React's own change event comes with every step.
  useEffect(() => {
    // The change event bubbles, so the wrapper hears it from the input inside. The element is kept
    // in a constant because the ref may already be empty when the cleanup runs.
    const slider = place.current;
    const told = ({ target }: Event) => target instanceof HTMLInputElement && commit.current(Number(target.value));
    slider?.addEventListener('change', told);
    return () => slider?.removeEventListener('change', told);
  }, [commit]);

  return (
    <div ref={place}>
      <RangeSlider
        className="playback-tempo-slider"
        min={TEMPO_PERCENT_MIN}
        max={TEMPO_PERCENT_MAX}
        step={1}
        value={percent}
        aria-label={spell('Tempo')}
        onChange={({ target }) => onDrag(Number(target.value))}
      />
    </div>
  );
}
