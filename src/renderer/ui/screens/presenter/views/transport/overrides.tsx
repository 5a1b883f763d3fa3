/*
 * Shows the buttons that change how the current slide ends, and owns the two dialogs reached from
 * here. The toggles read their state from the playback store and are pressed through the context,
 * so nothing about them is kept locally. Only the open dialog and the audio setup's store are
 * local. More controls asks through a callback for the next panel: the audio setup takes its place
 * here, while the song editor is opened through the context.
 */
import { useState } from 'react';
import { Icon } from '../../../../kit/controls/icon';
import { useShellApi } from '../../../../window/shell-api';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { createAudioSetupStore } from '../../../settings/audio-setup';
import { faceOf, isEnabled } from '../../state/more-controls';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { isOnController, selectPadAtEndOffered } from '../../state/selectors';
import { MoreControls } from '../more-controls/more-controls';
import { PresenterAudioSetup } from '../more-controls/presenter-audio-setup';

/** How the slide on air ends, where the operator decides otherwise; and the way to all other controls. */
export function Overrides() {
  const { quickCrossfade, togglePauseAtEnd, togglePadAtEnd, openSongEditor } = usePlayback();
  const api = useShellApi();
  // Made once, on the first render, and shared by both dialogs below, so they work on the same
  // setup. A plain call would make a new store with every render.
  const [audioSetup] = useState(() => createAudioSetupStore({ api, appName: api.tenant.config?.app.appName ?? '' }));
  const pauseAtEnd = usePlaybackStore((state) => state.pauseAtEnd);
  const padAtEnd = usePlaybackStore((state) => state.padAtEnd);
  const isPadOffered = usePlaybackStore(selectPadAtEndOffered);
  // Being offered decides whether the pad button is there at all; this decides whether it can be
  // pressed.
  const isPadPressable = usePlaybackStore(isEnabled('padAtEnd'));
  const pauseFace = usePlaybackStore(faceOf('pauseAtEnd'));
  const mayOpen = usePlaybackStore(isOnController);
  // One value for both dialogs, so at most one is open and choosing the audio setup closes More
  // controls. It is reset during the render itself, so React starts over before a dialog that is
  // no longer allowed reaches the screen.
  const [panel, setPanel] = useState<'more' | 'audioSetup' | null>(null);
  // Who comes back finds the presenter as it is, not a dialog over it.
  if (panel && !mayOpen) setPanel(null);
  return (
    <div className="qx-overrides">
      <Override
        command="quick-crossfade"
        icon="arrow-down"
        label="Crossfade now"
        title="Quick crossfade to next (2s)"
        onClick={quickCrossfade}
      />
      <Override
        command="toggle-pause-at-end"
        className="transition-pause-toggle"
        icon={pauseFace.icon}
        label={pauseFace.title}
        title={`${pauseFace.title} ${pauseFace.detail}`}
        isArmed={pauseAtEnd}
        onClick={togglePauseAtEnd}
      />
      {isPadOffered && (
        <Override
          command="toggle-pad-at-end"
          className="pad-at-end-toggle"
          icon="water"
          label="Pad at end"
          title="Play a pad at end of slide"
          isArmed={padAtEnd}
          disabled={!isPadPressable}
          onClick={togglePadAtEnd}
        />
      )}
      <Override
        command="more-controls"
        icon="ellipsis"
        label="More controls"
        title="More controls"
        isOpen={panel === 'more'}
        onClick={() => setPanel('more')}
      />
      <MoreControls
        audioSetup={audioSetup}
        open={panel === 'more'}
        onClose={() => setPanel(null)}
        onOpenPanel={(over) => (over === 'songEditor' ? openSongEditor() : setPanel('audioSetup'))}
      />
      <PresenterAudioSetup store={audioSetup} open={panel === 'audioSetup'} onClose={() => setPanel(null)} />
    </div>
  );
}

/**
 * Without isArmed or isOpen the button carries no pressed or expanded state at all, whereas false
 * is announced as off or closed. So only the toggles and the opener of a dialog are read out as
 * such.
 */
function Override({
  command,
  icon,
  label,
  title,
  className = '',
  isArmed,
  isOpen,
  disabled = false,
  onClick,
}: {
  readonly command: string;
  readonly icon: string;
  readonly label: string;
  readonly title: string;
  readonly className?: string;
  readonly isArmed?: boolean;
  /** It opens a dialog. */
  readonly isOpen?: boolean;
  readonly disabled?: boolean;
  readonly onClick: () => void;
}) {
  const spell = useSpell();
  // The first word stands on the upper line and the rest below: "Pad at end" becomes "Pad" over
  // "at end". Each line is spelled separately, and a label of one word leaves the lower line
  // empty.
  const [first, ...rest] = label.split(' ');
  return (
    <button
      type="button"
      className={`qx-override ${className} ${isArmed ? 'active' : ''}`.replace(/ +/g, ' ').trimEnd()}
      data-cmd={command}
      title={spell(title)}
      aria-pressed={isArmed}
      {...(isOpen !== undefined && { 'aria-haspopup': 'dialog', 'aria-expanded': isOpen })}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon name={icon} />
      <Spell>{first ?? ''}</Spell>
      <br />
      <Spell>{rest.join(' ')}</Spell>
    </button>
  );
}
