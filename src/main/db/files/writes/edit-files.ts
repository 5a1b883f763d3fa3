import type { RepositoryPorts } from '../../repository-ports';
import { type FileRow, files } from '../../schema';
import { assignments, cellsOf, type RowOf, without } from '../../table';

const changeable = without(files, ['file_id', 'status', 'created_at', 'updated_at']);

/** What may change of a file. Its id is moved, and its status follows its download. */
export type FilePatch = Partial<RowOf<typeof changeable>>;

export interface FileEdits {
  /** Answers how many rows it changed; null for a patch that names nothing. */
  update(fileId: string, patch: FilePatch): number | null;
  markUsed(fileId: string): void;
  /** Its song became a multitrack song then; null when that was undone. */
  setSuperseded(fileId: string, atSec: number | null): void;
  updatePreviewPath(fileId: string, path: string | null): number;
  /** Answers 0 for a file that has no preview, and leaves it as it is. */
  clearPreviewPaths(fileId: string): number;
}

export function createFileEdits({ db, clock }: RepositoryPorts): FileEdits {
  const write = (fileId: string, cells: Partial<FileRow>, condition = '') =>
    db
      .statement<[object]>(`UPDATE files SET ${assignments(files, cells)} WHERE file_id = @fileId ${condition}`)
      .run({ ...cells, fileId });

  return {
    update(fileId, patch) {
      const cells = cellsOf(changeable, patch);
      return Object.keys(cells).length === 0 ? null : write(fileId, { ...cells, updatedAt: clock() });
    },
    markUsed: (fileId) => void write(fileId, { lastUsedAt: clock() }),
    setSuperseded: (fileId, supersededAt) => void write(fileId, { supersededAt }),
    updatePreviewPath: (fileId, previewLocalPath) => write(fileId, { previewLocalPath, updatedAt: clock() }),
    clearPreviewPaths: (fileId) =>
      write(
        fileId,
        { previewLocalPath: null, previewImagePath: null, updatedAt: clock() },
        'AND ifnull(preview_local_path, preview_image_path) IS NOT NULL',
      ),
  };
}
