import { useEffect, useState } from 'react';
import type { TransitionFacts } from '../../../../../../shared/playlists/editor/connectors/transition-facts';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import {
  padKeyOffset,
  padOriginalKey,
  slideshowBedKey,
} from '../../../../../../shared/slides/pad-key/stored-slide-key';
import { useShellApi } from '../../../../window/shell-api';
import { latest } from '../../../../window/tools/latest';

/** What is known of the pad after a slide; null until it has been read for the keys that its two slides have now. */
export function useTransitionFacts(row: SlideRow, next: SlideRow | null): TransitionFacts | null {
  const api = useShellApi();
  const keys = [row, next].map((end) => [end?.id, padOriginalKey(end), padKeyOffset(end), slideshowBedKey(end)]);
  const question = row.transition?.type === 'auto_pad' ? JSON.stringify(keys) : null;
  const [answer, setAnswer] = useState<{ readonly question: string; readonly facts: TransitionFacts | null }>();
  useEffect(() => {
    if (question === null) return;
    const ask = latest();
    async function read(asked: string) {
      const isOpen = ask();
      const facts = await api.playlists.transitionFacts(row.id).catch(() => null);
      if (isOpen()) setAnswer({ question: asked, facts });
    }
    void read(question);
    // A pad that was missing may be on its way now, or here.
    const stops = (['download-manager:queue-updated', 'download-manager:download-complete'] as const).map((change) =>
      api.on(change, () => void read(question)),
    );
    return () => {
      for (const stop of stops) stop();
      ask.close();
    };
  }, [api, row.id, question]);
  return answer?.question === question ? answer.facts : null;
}
