/*
 * Wraps an editor's views in one dialog with a header, banners and the mini player, and lays the
 * current question over it. The edit's state holds what is being asked; the buttons only call
 * methods of the edit, and the question is drawn from that state. Cancel, closing the dialog,
 * closing the window and leaving by the mini player all go through song.leave(), which answers
 * whether the editor was left.
 */
import { type ReactNode, useEffect, useId } from 'react';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { IconButton } from '../../../../kit/controls/icon-button';
import { Dialog } from '../../../../kit/dialogs/dialog';
import { MiniPlayerHost } from '../../../../kit/mini-player-host';
import { keepWindow } from '../../../../window/leaving/leaving';
import { useShellStore } from '../../../../window/shell-store';
import { Spell } from '../../../../window/spelling/spelling';
import { notSaved, stagedBanner } from '../../copy';
import { hasChanges } from '../../facts/changes';
import { around, revertsTo, whatIsEdited } from '../../facts/save-options';
import { useEditor, useSong } from '../editor-context';
import { SentenceWords } from '../sentence';
import { beginHere } from './begin-here';
import './editor-frame.css';
import { LeaveQuestion, RevertQuestion } from './questions';
import { SaveQuestion } from './save-question';

/** Over the whole window: what is edited, the way out, and the service that goes on meanwhile. */
export function EditorFrame({
  isAside = false,
  children,
}: {
  /** The presenter plays the edit. */
  readonly isAside?: boolean;
  readonly children?: ReactNode;
}) {
  const { song } = useEditor();
  const asking = useSong((state) => state.asking);
  const isOnAir = useSong(({ onAir }) => onAir !== null);
  // The room may see this window.
  const isPresenting = useShellStore(({ playbackMode }) => playbackMode);
  // The same id goes to the dialog's label and to the heading in the header, so the song's title
  // names the dialog.
  const titleId = useId();
  // The answer is dropped here because nothing follows a plain close, while the mini player runs
  // its next step only if leave() answered true. The window guard below asks for more: with
  // leave() true but quits and isAside both false, settle still answers false. What keepWindow
  // returns serves as the effect's cleanup, run before it registers again for a new isAside.
  const leave = () => void song.leave();
  // Who closes the window on the editor means the editor; what it has made way for is gone with the window.
  useEffect(
    () => keepWindow({ holds: () => true, settle: async (quits) => (await song.leave()) && (quits || isAside) }),
    [song, isAside],
  );
  // The questions stand beside the editor's dialog, not inside it, so the editor stays mounted
  // under them. As asking holds one value, two of them can't show at once.
  return (
    <>
      <Dialog
        open
        aside={isAside || isPresenting}
        className="qx-song-editor"
        labelledBy={titleId}
        showClose={false}
        onClose={leave}
      >
        <Header titleId={titleId} />
        <RefusalBanner />
        <StagedBanner />
        {children}
        <MiniPlayerHost songOnAir={isOnAir} leave={(then) => void song.leave().then((isLeft) => isLeft && then())} />
      </Dialog>
      {asking === 'save' && <SaveQuestion />}
      {asking === 'revert' && <RevertQuestion />}
      {asking === 'leave' && <LeaveQuestion />}
    </>
  );
}

/**
 * The heading takes the autofocus mark, and its tabIndex of -1 is what lets a heading hold the
 * focus at all. Enter right after opening therefore presses no button.
 */
function Header({ titleId }: { readonly titleId: string }) {
  const { opening, song } = useEditor();
  const isOnAir = useSong(({ onAir }) => onAir !== null);
  const edited = whatIsEdited(opening.target);
  // On air there is no source, so the revert button goes away even if the target has an
  // arrangement to revert to.
  const source = isOnAir ? null : revertsTo(opening.target);
  return (
    <header className="qx-editor-header">
      <div className="qx-editor-name">
        <h1 className="qx-title qx-line" id={titleId} tabIndex={-1} ref={beginHere}>
          {opening.song.title}
        </h1>
        {edited && (
          <>
            <Icon name="chevron-right" />
            <span className="qx-line">
              <SentenceWords of={edited} />
            </span>
          </>
        )}
        {source && (
          <Button variant="text" className="qx-edge-start" onClick={song.askToRevert}>
            <Icon name="rotate-left" />
            <span className="qx-line">
              <SentenceWords of={around('Revert to “', source, '”')} />
            </span>
          </Button>
        )}
      </div>
      <Button variant="primary" pill onClick={song.askHowToSave}>
        <Spell>Save</Spell>
      </Button>
      <Button variant="ghost" pill onClick={() => void song.leave()}>
        <Spell>Cancel</Spell>
      </Button>
    </header>
  );
}

/**
 * The refusal lives in the edit's state, so it is dismissed there and the banner goes with it. The
 * alert role has it read out as soon as it appears.
 */
function RefusalBanner() {
  const { song } = useEditor();
  const refusal = useSong((state) => state.refusal);
  if (!refusal) return null;
  return (
    <div className="qx-notice qx-banner qx-tone-warning" role="alert">
      <Icon name="triangle-exclamation" />
      <span>
        <Spell>{notSaved(refusal)}</Spell>
      </span>
      <IconButton icon="xmark" label="Dismiss" size="sm" onClick={song.dismissRefusal} />
    </div>
  );
}

function StagedBanner() {
  const { opening, isStill } = useEditor();
  const isChanged = useSong(({ edit }) => hasChanges(edit, opening.content));
  // Null while the song isn't on air, and the && below hands that null on. Otherwise hasPlayed
  // tells whether the lock fixes any item: two fixed ids give true, an empty list gives false.
  const onAir = useSong((state) => state.onAir);
  // The hooks above must run on each render in the same order, so this return can't move before
  // them.
  if (!isStill) return null;
  return (
    <div className="qx-notice qx-banner qx-tone-info" role="status">
      <Icon name="circle-play" />
      <span>
        <Spell>{stagedBanner(isChanged, onAir && { hasPlayed: onAir.lock.fixedItemIds.length > 0 })}</Spell>
      </span>
    </div>
  );
}
