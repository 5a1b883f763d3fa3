/*
 * Shows two separate warnings about the room's display. One is a plain status line for an output
 * that is held or lost; the other is a button that opens a panel explaining the window mode and
 * offering to change it. Both follow the playback store, and the only local state is whether the
 * panel is open.
 */
import { useEffect, useRef, useState } from 'react';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { IconButton } from '../../../../kit/controls/icon-button';
import { Spell } from '../../../../window/spelling/spelling';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectDisplayConflictVisible } from '../../state/selectors';

/**
 * The keys held and lost are the output states themselves, so the state looks up its own text. The
 * other two pair a text with the label of its button, and both buttons call the same toggle.
 */
const COPY = {
  held: 'Projector disconnected, waiting for it to return',
  lost: 'Projector stopped: choose it again',
  fellBack: {
    text: 'This window is on the selected presentation display, so playback is using single-window mode. Move this window to a different display and play again to present on a separate display.',
    action: 'My displays are separate — present anyway',
  },
  forced: {
    text: 'Separate presentation display is forced on, so the presentation window opens even when it appears to be on the same display as this window. Turn this off if the presentation is covering your controls.',
    action: 'Stop forcing',
  },
} as const;

/** The room doesn't see the service where it should. */
export function OutputNotice() {
  // Undefined until the main process has told of the output, which shows nothing, like any state
  // other than these two.
  const state = usePlaybackStore(({ output }) => output?.state);
  if (state !== 'held' && state !== 'lost') return null;
  return (
    <div className="qx-output-notice qx-tone-warning" role="status">
      <Icon name="plug-circle-xmark" />
      <Spell>{COPY[state]}</Spell>
    </div>
  );
}

/** Why the service has one window where two were expected, or the other way round. */
export function DisplayNotice() {
  // When the conflict goes, NoticePanel is unmounted, so a later notice starts closed.
  const isVisible = usePlaybackStore(selectDisplayConflictVisible);
  return isVisible && <NoticePanel />;
}

function NoticePanel() {
  const { toggleForceDualOutput } = usePlayback();
  // Without conflict details this counts as not forced, and the fellBack text is chosen.
  const isForced = usePlaybackStore((state) => state.displayConflict?.forceDualOutput ?? false);
  const [isOpen, setIsOpen] = useState(false);
  // Wraps the button and the panel together, so a click on either counts as inside and the
  // button's own handler alone decides whether to open or close.
  const place = useRef<HTMLDivElement>(null);
  const { text, action } = COPY[isForced ? 'forced' : 'fellBack'];

  useEffect(() => {
    // The document is listened to only while the panel is open; the cleanup takes the listener off
    // on closing and on unmounting.
    if (!isOpen) return;
    const closeBeside = ({ target }: MouseEvent) => {
      // An event target need not be a Node, and contains accepts nothing else.
      if (target instanceof Node && !place.current?.contains(target)) setIsOpen(false);
    };
    document.addEventListener('click', closeBeside);
    return () => document.removeEventListener('click', closeBeside);
  }, [isOpen]);

  return (
    <div ref={place} className="qx-display-notice">
      <IconButton
        icon="triangle-exclamation"
        label="Presentation display notice"
        className="qx-tone-warning"
        data-cmd="display-notice"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <div className="qx-menu qx-display-notice-panel">
          <p>
            <Spell>{text}</Spell>
          </p>
          <Button
            variant="primary"
            size="sm"
            onClick={() => {
              // Closes at once, without waiting for the toggle to be carried out.
              setIsOpen(false);
              void toggleForceDualOutput();
            }}
          >
            <Spell>{action}</Spell>
          </Button>
        </div>
      )}
    </div>
  );
}
