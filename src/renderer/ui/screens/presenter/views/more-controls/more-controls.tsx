/*
 * Shows the controls listed in MORE_CONTROLS as tiles in a dialog, grouped into titled sections. A
 * press closes the dialog, performs the control through the playback commands and, if that yields
 * a panel, asks the parent to open it. Each tile reads its face, its armed state and whether it is
 * enabled from the playback store. A few tiles get their second line from the audio setup instead,
 * which useAudioDetails gathers while the dialog is open.
 */
import { useEffect, useId } from 'react';
import { useStore } from 'zustand';
import { Icon } from '../../../../kit/controls/icon';
import { Dialog, DialogTitle } from '../../../../kit/dialogs/dialog';
import { stageFacts } from '../../../../window/playback/stage-facts';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { type AudioSetupStore, COUNT_IN_TITLE, LAYOUT_SHORT, useRigLayout } from '../../../settings/audio-setup';
import {
  faceOf,
  isArmed,
  isEnabled,
  MORE_CONTROLS,
  type MoreControl,
  type PanelOverPresenter,
  performMoreControl,
} from '../../state/more-controls';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import './more-controls.css';

/** All that a running service can be told, under four headings. The keys go on running the service meanwhile. */
export function MoreControls({
  audioSetup,
  open,
  onClose,
  onOpenPanel,
}: {
  readonly audioSetup: AudioSetupStore;
  readonly open: boolean;
  readonly onClose: () => void;
  /**
   * Called after onClose, and only for a control whose performance returns a panel.
   */
  readonly onOpenPanel: (panel: PanelOverPresenter) => void;
}) {
  const playback = usePlayback();
  const details = useAudioDetails(audioSetup, open);

  function press(control: MoreControl): void {
    // Closing comes first, so that a panel opened by the same press follows this dialog instead of
    // being asked for while it is still meant to be open.
    onClose();
    const panel = performMoreControl(playback, control);
    if (panel) onOpenPanel(panel);
  }

  return (
    <Dialog open={open} harmless onClose={onClose} className="qx-dialog qx-more-controls" part="service-keys">
      <div className="qx-dialog-body">
        <DialogTitle tabIndex={-1} ref={takeFirstFocus}>
          <Spell>More controls</Spell>
        </DialogTitle>
        {MORE_CONTROLS.map(({ title, controls }) => (
          <Section key={title} title={title}>
            {controls.map((control) => (
              <Control key={control} control={control} detail={details[control]} onPress={() => press(control)} />
            ))}
          </Section>
        ))}
      </div>
    </Dialog>
  );
}

/** On a control, the space bar would press that instead of running the service. */
const takeFirstFocus = (title: HTMLElement | null) => title?.setAttribute('autofocus', '');

function Section({ title, children }: { readonly title: string; readonly children: React.ReactNode }) {
  // Ties the section to its heading for screen readers. A generated id can't clash with that of
  // another section.
  const id = useId();
  return (
    <section aria-labelledby={id}>
      <h3 id={id} className="qx-caption">
        <Spell>{title}</Spell>
      </h3>
      <div className="qx-tiles">{children}</div>
    </section>
  );
}

function Control({
  control,
  detail,
  onPress,
}: {
  readonly control: MoreControl;
  /**
   * Undefined means that nothing special is known, and the tile falls back to the detail of its
   * own face.
   */
  readonly detail: string | undefined;
  readonly onPress: () => void;
}) {
  const face = usePlaybackStore(faceOf(control));
  // True lights the tile. False is still announced as a toggle that is off, while null leaves
  // aria-pressed out, so the tile is read as a plain button.
  const armed = usePlaybackStore(isArmed(control));
  const enabled = usePlaybackStore(isEnabled(control));
  const spell = useSpell();
  const detailId = useId();
  return (
    <button
      type="button"
      className={`qx-tile qx-tile-row qx-more-control ${armed ? 'qx-more-control-on' : ''}`.trimEnd()}
      data-cmd={`more-${control}`}
      aria-label={spell(face.title)}
      aria-describedby={detailId}
      aria-pressed={armed ?? undefined}
      disabled={!enabled}
      onClick={onPress}
    >
      <Icon name={face.icon} />
      <span className="qx-row-words">
        <div>{spell(face.title)}</div>
        <div id={detailId}>{spell(detail ?? face.detail)}</div>
      </span>
    </button>
  );
}

/** How this computer's sound is set up, read at each opening. Without a click nobody hears a count-in. */
function useAudioDetails(store: AudioSetupStore, open: boolean): { readonly [Control in MoreControl]?: string } {
  const layout = useRigLayout(store, open);
  const stored = useStore(store, ({ sound }) => sound.countIn);
  const clickPlays = useStore(stageFacts, (facts) => facts.clickPlays);
  // Runs as open turns true, not while the dialog stays closed. The promise isn't awaited: the
  // tiles are drawn with what the store holds and again when the stored count-in changes.
  useEffect(() => {
    if (open) void store.readSound();
  }, [open, store]);
  // Without a click the stored choice is overruled but not changed: whatever is stored, the tile
  // shows the title for off.
  const countIn = clickPlays ? stored : 'off';
  // A value that isn't there yet adds no key at all, which is what lets the fallback in Control
  // take over. Spreading undefined or false adds nothing.
  return {
    ...(layout && { monitorSetup: LAYOUT_SHORT[layout] }),
    ...(countIn && { countIn: `per device · ${COUNT_IN_TITLE[countIn].toLowerCase()}` }),
  };
}
