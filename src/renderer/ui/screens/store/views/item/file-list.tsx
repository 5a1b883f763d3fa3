import { PanelSection } from '../../../../kit/panel/panel';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { byFile } from '../../../../window/downloads/queue/selectors';
import { speaksForItself } from '../../facts/file-state';
import type { OfferedFile } from '../../facts/offered-files';
import { useItemPanel } from '../../state/store-context';
import { FileRow } from './file-row';

interface Files {
  readonly files: readonly OfferedFile[];
}

export function FileList({ files }: Files) {
  if (files.length === 0) return null;
  return (
    <PanelSection title={`${files.length} ${files.length === 1 ? 'file' : 'files'} included:`}>
      <FileCards files={files} />
    </PanelSection>
  );
}

/** Of a song's files, those with something to say; the song's own card stands for the others. */
export function SpeakingFiles({ files }: Files) {
  const statuses = useItemPanel((state) => state.statuses);
  // One text, so that what moves in the queue redraws nothing here.
  const speaking = useDownloadQueue((queue) =>
    files
      .filter(({ id }) => speaksForItself(statuses?.[id], byFile(queue, id)?.status))
      .map(({ id }) => id)
      .join(' '),
  );
  const shown = speaking.split(' ');
  if (!speaking) return null;
  return (
    <div>
      <FileCards files={files.filter(({ id }) => shown.includes(id))} />
    </div>
  );
}

/** The first preview shows its picture; each other is a line until it is pressed. */
function FileCards({ files }: Files) {
  const first = files.find(({ previewEndpoint }) => previewEndpoint !== null);
  return files.map((file) => (
    <FileRow key={file.id} file={file} isAlone={files.length === 1} hasFullPreview={file === first} />
  ));
}
