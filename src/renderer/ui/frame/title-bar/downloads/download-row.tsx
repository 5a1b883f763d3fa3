/*
 * Draws one line of the downloads panel from a prepared view and the section that it stands in.
 * The section decides what shows: a progress bar while active or pending, Resume while paused,
 * Cancel until completed. Both buttons call the download queue's store once for each file id in
 * the view's lists.
 */
import { Icon } from '../../../kit/controls/icon';
import { IconButton } from '../../../kit/controls/icon-button';
import { ProgressBar } from '../../../kit/progress-bar';
import { useDownloadQueue } from '../../../window/downloads/download-queue';
import { useSpell } from '../../../window/spelling/spelling';
import type { RowView, SectionId } from './queue-rows';

export function DownloadRow({ view, section }: { readonly view: RowView; readonly section: SectionId }) {
  const cancelFile = useDownloadQueue((state) => state.cancelFile);
  const resumeFile = useDownloadQueue((state) => state.resumeFile);
  const spell = useSpell();
  // The last two are lists because a group's row acts on several files at once. A paused row with
  // nothing to resume gets no Resume button.
  const { fileId, groupId, title, percent, cancels, resumes } = view;
  const isMoving = section === 'active' || section === 'pending';
  const detail = detailOf(view, section, spell);
  return (
    <div className="qx-queue-row" data-file-id={fileId ?? undefined} data-group-id={groupId ?? undefined}>
      {section === 'paused' && <Icon name="pause" />}
      {section === 'completed' && <Icon name="circle-check" />}
      <div className="qx-row-words">
        <div className="qx-line" title={title}>
          {title}
        </div>
        {detail && <div className="qx-detail">{detail}</div>}
        {isMoving && <ProgressBar percent={percent} label={title} />}
      </div>
      {section === 'paused' && resumes.length > 0 && (
        <IconButton
          size="sm"
          data-cmd="resume-download"
          icon="play"
          label="Resume"
          onClick={() => resumes.forEach(resumeFile)}
        />
      )}
      {section !== 'completed' && (
        <IconButton
          size="sm"
          data-cmd="cancel-download"
          icon="xmark"
          label="Cancel"
          onClick={() => cancels.forEach(cancelFile)}
        />
      )}
    </div>
  );
}

/**
 * A completed row shows its subtitle, or no detail at all when that is null. For the others, a
 * lead of "Full mix" at 40 gives "Full mix · 40%", and without a lead just "40%"; in the paused
 * section the word takes the place of the number.
 */
function detailOf({ lead, subtitle, percent }: RowView, section: SectionId, spell: (text: string) => string) {
  if (section === 'completed') return subtitle;
  const state = section === 'paused' ? spell('Paused') : `${percent}%`;
  return lead ? `${lead} · ${state}` : state;
}
