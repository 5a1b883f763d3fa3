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
  const { isMaximized, readAgain } = useMaximised(frame.isMaximized);
  const id = (name: string) => (inTitleBar ? name : undefined);
  return (
    <div className="title-bar-controls" data-part="window-buttons" id={id('windowControls')}>
      <WindowButton id={id('minimizeBtn')} title="Minimise" icon="minus" onClick={() => frame.minimize()} />
      <WindowButton
        id={id('maximizeBtn')}
        title={isMaximized ? 'Restore' : 'Maximise'}
        icon={isMaximized ? 'clone' : 'square'}
        face="regular"
        onClick={() => frame.maximize().then(readAgain)}
      />
      <WindowButton
        id={id('closeBtn')}
        title="Close"
        icon="xmark"
        className="title-bar-close"
        onClick={() => frame.close()}
      />
    </div>
  );
}

/** As on any window's frame, the mouse presses it and leaves the keyboard where it is. */
function WindowButton({
  id,
  title,
  icon,
  face,
  className = '',
  onClick,
}: {
  readonly id: string | undefined;
  readonly title: string;
  readonly icon: string;
  readonly face?: 'regular';
  readonly className?: string;
  readonly onClick: () => void;
}) {
  const spell = useSpell();
  return (
    <button
      type="button"
      id={id}
      className={`title-bar-button ${className}`.trimEnd()}
      title={spell(title)}
      aria-label={spell(`${title} window`)}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onClick}
    >
      <Icon name={icon} {...(face && { face })} />
    </button>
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
