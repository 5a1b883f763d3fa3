import { useCallback, useEffect, useState } from 'react';
import { Icon } from '../../kit/controls/icon';
import { TopLayer } from '../../kit/top-layer';
import { useShellApi } from '../../window/shell-api';
import { useSpell } from '../../window/spelling/spelling';
import { useTopmostDialog } from '../../window/top/open-dialogs';

/** A second set, over whatever dialog is open: nothing in the title bar can be pressed meanwhile. */
export function DialogWindowControls() {
  if (!useTopmostDialog()) return null;
  return (
    <TopLayer className="qx-window-controls">
      <WindowControls inTitleBar={false} />
    </TopLayer>
  );
}

/** The window's own buttons. */
export function WindowControls({ inTitleBar = true }: { readonly inTitleBar?: boolean }) {
  const { window: frame } = useShellApi();
  const spell = useSpell();
  const { isMaximized, readAgain } = useMaximised(frame.isMaximized);
  const id = (name: string) => (inTitleBar ? name : undefined);
  const size = isMaximized ? 'Restore' : 'Maximise';
  return (
    <div className="title-bar-controls" id={id('windowControls')}>
      <button
        type="button"
        id={id('minimizeBtn')}
        className="title-bar-button"
        title={spell('Minimise')}
        aria-label={spell('Minimise window')}
        onClick={() => frame.minimize()}
      >
        <Icon name="minus" />
      </button>
      <button
        type="button"
        id={id('maximizeBtn')}
        className="title-bar-button"
        title={spell(size)}
        aria-label={spell(`${size} window`)}
        onClick={() => frame.maximize().then(readAgain)}
      >
        <Icon name={isMaximized ? 'clone' : 'square'} face="regular" />
      </button>
      <button
        type="button"
        id={id('closeBtn')}
        className="title-bar-button title-bar-close"
        title={spell('Close')}
        aria-label={spell('Close window')}
        onClick={() => frame.close()}
      >
        <Icon name="xmark" />
      </button>
    </div>
  );
}

/** Nobody tells that the system has maximised a window: it is asked after each change of size, once a frame at most. */
function useMaximised(read: () => Promise<boolean>) {
  const [isMaximized, setIsMaximized] = useState(false);
  const readAgain = useCallback(() => {
    read().then(setIsMaximized, () => undefined);
  }, [read]);

  useEffect(() => {
    readAgain();
    let frame = 0;
    function resized() {
      if (document.body.classList.contains('platform-darwin')) return;
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(readAgain);
    }
    window.addEventListener('resize', resized);
    return () => {
      cancelAnimationFrame(frame);
      window.removeEventListener('resize', resized);
    };
  }, [readAgain]);

  return { isMaximized, readAgain };
}
