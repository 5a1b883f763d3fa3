/*
 * Reduces a whole selection to one main action. The panel tells how many files are here, replaced
 * or just pressed, the queue tells how far their downloads are, and `primaryActionOf` picks the
 * kind of action from both. A song that is fully here takes a separate path, because it can be
 * fetched again as another arrangement.
 */
import { useMemo } from 'react';
import { storeSongArrangementCount } from '../../../../../../shared/customer-copy/songs';
import { DownloadedLabel } from '../../../../kit/file-card/file-card';
import { PrimaryAction } from '../../../../kit/item/primary-action';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { allCompletedOfFiles, percentOfFiles, phaseOfFiles } from '../../../../window/downloads/queue/selectors';
import { useSpell } from '../../../../window/spelling/spelling';
import { isHere, isReplaced, primaryActionOf } from '../../facts/file-state';
import type { Selection } from '../../facts/selection';
import { useItemPanel, useStoreModel } from '../../state/store-context';

/** What can be done with the selection as a whole, or what is happening to it. */
export function ItemAction({ selection: { files, song } }: { readonly selection: Selection }) {
  // The selectors below all work on this list, and the memo keeps it the same array until the
  // files change.
  const fileIds = useMemo(() => files.map(({ id }) => id), [files]);
  // With two of three files here, this is 2 and `remaining` becomes 1. With none here `remaining`
  // is 0 and not 3, so it speaks just of a download that is partly done.
  const hereCount = useItemPanel(({ statuses }) => fileIds.filter((id) => isHere(statuses?.[id])).length);
  const hasReplacement = useItemPanel(({ statuses }) => fileIds.some((id) => isReplaced(statuses?.[id])));
  const isPressed = useItemPanel(({ pressed }) => pressed.length > 0);
  // Without a phase the button is given 'waiting' and 0 percent, whatever the percent selector
  // returns.
  const phase = useDownloadQueue((queue) => phaseOfFiles(queue, fileIds));
  const percent = useDownloadQueue((queue) => percentOfFiles(queue, fileIds));
  const hasAllLanded = useDownloadQueue((queue) => allCompletedOfFiles(queue, fileIds));
  // Called without an id for the whole selection, where a file's row passes its own. The arrow
  // function below keeps the button's arguments from being taken for an id.
  const { download } = useStoreModel().orders;

  const fileCount = fileIds.length;
  const kind = primaryActionOf({ fileCount, hereCount, hasReplacement, isPressed, phase, hasAllLanded });
  if (kind === 'downloaded' && song) return <HeldSongAction />;
  return (
    <PrimaryAction
      kind={kind}
      remaining={hereCount > 0 ? fileCount - hereCount : 0}
      downloadPhase={phase ?? 'waiting'}
      percent={phase ? percent : 0}
      onDownload={() => download()}
    />
  );
}

/** A song that is here can be downloaded again, as another arrangement. */
function HeldSongAction() {
  const count = useItemPanel(({ arrangements }) => arrangements?.length);
  const { downloadAgain } = useStoreModel().orders;
  const spell = useSpell();
  // Undefined means the arrangements aren't known, so just the label is shown. A count of 0 is
  // known and still offers the download.
  if (count === undefined) return <DownloadedLabel />;
  return (
    <>
      <DownloadedLabel>
        <span className="qx-detail qx-note">{spell(storeSongArrangementCount(count))}</span>
      </DownloadedLabel>
      <PrimaryAction kind="download" onDownload={downloadAgain} />
    </>
  );
}
