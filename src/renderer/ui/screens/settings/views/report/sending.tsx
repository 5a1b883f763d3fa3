import { useEffect, useState } from 'react';
import { minutesAndSeconds } from '../../../../kit/preview/audio-mini-player';
import { ProgressBar } from '../../../../kit/progress-bar';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { sendingWords } from '../../facts/report-progress';
import type { ReportProgress } from '../../state/report';

/** How far the report is; it stands beside the buttons, so that nothing moves when it comes. */
export function Sending({ progress }: { readonly progress: ReportProgress }) {
  const { phase, percent, amount } = sendingWords(progress);
  const elapsed = useElapsed();
  const spell = useSpell();
  return (
    <div className="qx-report-progress" role="status">
      <div>
        <Spell>{phase}</Spell>
      </div>
      <ProgressBar percent={percent ?? 100} label={spell(phase)} />
      <div className="qx-detail">{[amount, elapsed].filter(Boolean).join(' • ')}</div>
    </div>
  );
}

const TICK_MS = 500;
/** A sending that is over at once needs no clock. */
const APPEARS_AFTER_MS = 3000;

function useElapsed(): string | null {
  const [elapsedMs, setElapsedMs] = useState(0);
  useEffect(() => {
    const began = performance.now();
    const timer = setInterval(() => setElapsedMs(performance.now() - began), TICK_MS);
    return () => clearInterval(timer);
  }, []);
  return elapsedMs < APPEARS_AFTER_MS ? null : minutesAndSeconds(elapsedMs / 1000);
}
