import type { FileRepository } from '../../db/files/file-repository';
import type { FileRow } from '../../db/schema';

/** Gives a replaced file's row the id of the one in its place. Where both are held, the one further along stays. */
export type MoveFileRow = (oldId: string, newId: string) => FileMove;

export interface FileMove {
  readonly isRowMoved: boolean;
  readonly isMerged: boolean;
  /** Where the row that has gone kept its file. */
  readonly leftPath: string | null;
  /** To be called once nothing names the old id any more: deleting a file deletes the slides that play it. */
  finish(): void;
}

type Rows = Pick<FileRepository, 'getById' | 'moveFileId' | 'renameForAlias' | 'delete'>;

export function createRowMove(files: Rows): MoveFileRow {
  return (oldId, newId) => {
    const [old, replacement] = [files.getById(oldId), files.getById(newId)];
    const nothing = () => undefined;
    if (!old) return { isRowMoved: false, isMerged: false, leftPath: null, finish: nothing };
    if (!replacement) {
      files.renameForAlias(oldId, newId);
      return { isRowMoved: true, isMerged: false, leftPath: null, finish: nothing };
    }
    const merged = { isRowMoved: true, isMerged: true };
    if (progressOf(old) <= progressOf(replacement)) {
      return { ...merged, leftPath: old.localPath, finish: () => void files.delete(oldId) };
    }
    const aside = `${newId}~alias-stash`;
    files.moveFileId(newId, aside);
    files.renameForAlias(oldId, newId);
    files.delete(aside);
    return { ...merged, leftPath: replacement.localPath, finish: nothing };
  };
}

const PROGRESS = ['pending', 'paused', 'downloading', 'completed'];

const progressOf = ({ status }: FileRow) => PROGRESS.indexOf(status ?? '');
