/*
 * Builds the service for the operator's own media by wiring posters, relinking, change checks and
 * import together, then adding the dialogs, listing, removal and titles on top. The paths chosen
 * in a dialog go on to the import or the relink, which callers can also reach directly without a
 * dialog. Rows on their way out of listing and titling pass through one projection that adds what
 * is known about the file on disk. Apart from what the parts built here may hold, the service
 * keeps no state: items are read anew from the repositories on each call.
 */
import { isUserMedia } from '../../shared/files/access-type';
import type { MediaKind } from '../../shared/files/media-kinds';
import { storedMediaTitle } from '../../shared/files/names/media-title';
import type {
  LegacyFileRow,
  UserMediaImportReport,
  UserMediaRelinkReport,
  UserMediaRemoveReport,
} from '../../shared/ipc/user-media';
import type { FileRepository } from '../db/files/file-repository';
import type { UserMediaRepository } from '../db/files/my-media/user-media-repository';
import type { FileRow } from '../db/schema';
import type { MyMediaCopies } from './copies/my-media-copies';
import type { SizeOf } from './file-sizes';
import {
  allowedExtensions,
  dialogFilterFor,
  dialogFilters,
  extensionsByType,
  type FileFilter,
  isMediaKind,
  RELINK_REFUSALS,
} from './formats';
import { type ChangedFilePorts, type ChangedFiles, createChangedFiles } from './items/changed-files';
import { createRelink, type FindFilePorts, type Relink } from './items/find-file';
import { createFileImport, type ImportPorts, type RegisterFiles } from './items/import-files';
import type { MediaDisk } from './items/inspect-file';
import { createPosters, type PosterPorts, type Posters } from './items/save-poster';

/**
 * The operator's own pictures, films and sounds, played where they lie on this computer. Their files are only ever read:
 * what the application deletes is its own copies and what it pulled from the account.
 */
export interface UserMediaService extends Pick<Posters, 'savePoster' | 'restorePosters'> {
  /** Asks the operator which. */
  importFiles(): Promise<UserMediaImportReport>;
  readonly registerFiles: RegisterFiles;
  /** The last one added comes first. */
  list(): Promise<LegacyFileRow[]>;
  /** Asks the operator where an item's file is now. */
  relocate(fileId: string): Promise<UserMediaRelinkReport>;
  readonly relink: Relink;
  readonly lookAgain: ChangedFiles['lookAgain'];
  remove(fileId: string): UserMediaRemoveReport;
  /** An empty title gives the item its filename back. Answers null when there is no such item. */
  setTitle(fileId: string, typed: string): Promise<LegacyFileRow | null>;
  allowedExtensions(): string[];
  extensionsByType(): Record<MediaKind, string[]>;
}

/**
 * The ports of the parts together, less the functions that createUserMediaService makes itself and
 * hands from one part to the next.
 */
export interface UserMediaPorts
  extends Omit<FindFilePorts, 'removePoster'>,
    Omit<ImportPorts, 'relink' | 'awaitCopied' | 'isAwaited'>,
    Omit<ChangedFilePorts, 'relink' | 'relinkInPlace'>,
    PosterPorts {
  readonly media: UserMediaRepository;
  readonly files: Pick<FileRepository, 'getById' | 'update'>;
  readonly disk: MediaDisk & PosterPorts['disk'];
  readonly copies: MyMediaCopies;
  readonly sizeOf: SizeOf;
  showOpenDialog(options: {
    readonly title: string;
    readonly filters: readonly FileFilter[];
    readonly multiple: boolean;
  }): Promise<{ readonly canceled: boolean; readonly filePaths: readonly string[] }>;
  isServiceActive(): boolean;
}

export function createUserMediaService(ports: UserMediaPorts): UserMediaService {
  const { media, files, copies, sizeOf, isServiceActive, log } = ports;
  // The order matters: both relinks need removePoster, the change checks need both relinks, and
  // the import needs the ordinary relink and what the change checks answer.
  const { savePoster, restorePosters, removePoster } = createPosters(ports);
  const relink = createRelink({ ...ports, removePoster });
  // The same relink with the copy setting overruled: keepsCopies stands after the spread, so it
  // wins over the one in the ports.
  const relinkInPlace = createRelink({ ...ports, removePoster, keepsCopies: () => false });
  const { lookAgain, awaitCopied, isAwaited } = createChangedFiles({ ...ports, relink, relinkInPlace });
  const registerFiles = createFileImport({ ...ports, relink, awaitCopied, isAwaited });

  async function listed(row: FileRow): Promise<LegacyFileRow> {
    const { localPath } = row;
    // A row without a path counts as missing without a look at the disk; with one, a null size
    // means missing, while an empty file of 0 bytes is still there.
    return {
      ...ports.projectRow(row),
      file_missing: !localPath || (await sizeOf(localPath)) === null,
      saved_in_app: copies.holdingOf(row) !== 'original',
    };
  }

  async function askForFiles(title: string, filters: readonly FileFilter[], multiple: boolean) {
    const { canceled, filePaths } = await ports.showOpenDialog({ title, filters, multiple });
    // A cancelled dialog becomes an empty list, so callers have only one case to handle; an import
    // of no paths is reported as canceled.
    return canceled ? [] : filePaths;
  }

  return {
    registerFiles,
    relink,
    lookAgain,
    savePoster,
    restorePosters,
    allowedExtensions,
    extensionsByType,
    async importFiles() {
      const paths = await askForFiles('Import Media Files', dialogFilters(), true);
      return paths.length > 0 ? registerFiles(paths) : { registered: [], errors: [], canceled: true };
    },
    list: () => Promise.all(media.getAll().map(listed)),
    async relocate(fileId) {
      const item = media.getItem(fileId);
      if (!item) return { status: 'refused', error: RELINK_REFUSALS.gone };
      // An item of a known kind is offered only files of that kind; one whose kind isn't
      // recognised gets the full set of filters.
      const filters = isMediaKind(item.mediaType) ? [dialogFilterFor(item.mediaType)] : dialogFilters();
      const [path] = await askForFiles('Find File', filters, false);
      return path ? relink(fileId, path, false) : { status: 'canceled' };
    },
    remove(fileId) {
      // Read before the removal, because the copy and the poster are found through the row
      // afterwards.
      const row = files.getById(fileId);
      const report = media.remove(fileId);
      if (row && isUserMedia(row.accessType)) {
        // A slide on air may be reading it; the next start deletes it then.
        if (!isServiceActive()) copies.discardItemFile(row);
        removePoster(row);
      }
      const { slidesAffected, affectedPlaylistIds } = report;
      log.event('user-media.removed', { fileId, slidesAffected, playlists: affectedPlaylistIds.length });
      return report;
    },
    async setTitle(fileId, typed) {
      const item = media.getItem(fileId);
      if (!item) return null;
      const title = storedMediaTitle(typed, item.filename);
      // An unchanged title skips the write and still answers the row; a write that reports false
      // answers null, as for an unknown item.
      if (title !== item.customTitle && !media.setTitle(fileId, title, 'customer')) return null;
      // Read again so that the answer carries the new title; the earlier row serves if the item
      // can't be read any more.
      return listed(media.getItem(fileId) ?? item);
    },
  };
}
