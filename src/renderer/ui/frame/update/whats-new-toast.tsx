/*
 * Shows the news of an update in a toast that goes after a while or when dismissed. The store's
 * news is only a trigger: an effect copies it into local state, so the toast outlives the push
 * that takes the news back. The version announced last is remembered for as long as the component
 * is mounted.
 */
import { useEffect, useRef, useState } from 'react';
import type { UpdateState } from '../../../../shared/ipc/update';
import { IconButton } from '../../kit/controls/icon-button';
import { TopLayer } from '../../kit/top-layer';
import { useRendererLog } from '../../window/renderer-log';
import { useShellStore } from '../../window/shell-store';
import { useSpell } from '../../window/spelling/spelling';
import { useLatest } from '../../window/tools/use-latest';
import './whats-new-toast.css';

const AUTO_DISMISS_MS = 10_000;

type News = NonNullable<UpdateState['whatsNew']>;

/** Says once, after an update, what has changed. The main process offers it in one push and takes it back in the next. */
export function WhatsNewToast() {
  const news = useShellStore((state) => state.update.whatsNew ?? null);
  const waits = useShellStore((state) => state.seenByRoom);
  const [shown, setShown] = useState<News | null>(null);
  // A ref, as remembering the version need not cause a render. It outlasts the dismissal, which
  // clears only shown.
  const announced = useRef<string | null>(null);
  const log = useRendererLog();

  useEffect(() => {
    if (!news || news.version === announced.current) return;
    announced.current = news.version;
    log.event('update.whats-new.shown', { version: news.version });
    setShown(news);
  }, [news, log]);

  // While waits holds, the notice isn't mounted and its time doesn't run, though the news is
  // already kept and logged. The key gives a new version a fresh notice with its full time.
  return !waits && shown && <Notice key={shown.version} news={shown} onDismiss={() => setShown(null)} />;
}

/** Goes by itself, but not while it is pointed at. */
function Notice({ news, onDismiss }: { readonly news: News; readonly onDismiss: () => void }) {
  const [isRead, setIsRead] = useState(false);
  // The parent passes a new function on each render. Reading it through the ref keeps the timer
  // from starting over each time.
  const dismiss = useLatest(onDismiss);
  const spell = useSpell();

  useEffect(() => {
    // Pointing at the toast clears the timer through the cleanup. Leaving it starts the whole 10
    // seconds again, not what was left of them.
    if (isRead) return;
    const timer = setTimeout(() => dismiss.current(), AUTO_DISMISS_MS);
    return () => clearTimeout(timer);
  }, [isRead, dismiss]);

  return (
    <TopLayer
      id="whatsNewToast"
      role="alert"
      className="qx-whats-new-toast"
      onPointerEnter={() => setIsRead(true)}
      onPointerLeave={() => setIsRead(false)}
    >
      <div className="qx-whats-new-content">
        <div className="qx-whats-new-header">
          <strong id="whatsNewTitle">{spell(`Updated to v${news.version}`)}</strong>
          <IconButton icon="xmark" label="Dismiss" size="sm" className="qx-whats-new-dismiss" onClick={onDismiss} />
        </div>
        {news.releaseNotes && (
          <p id="whatsNewText" className="qx-whats-new-text">
            {spell(news.releaseNotes)}
          </p>
        )}
      </div>
    </TopLayer>
  );
}
