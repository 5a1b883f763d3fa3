/** The customer's own pictures, films and sounds. */
export interface MyMediaEvents {
  'user-media.copy-all.failed': { message: string };
  'user-media.copy-all.finished': { done: number; total: number; failed: number; cancelled: boolean };
  'user-media.copy-all.out-of-space': { done: number; total: number };
  'user-media.copy-all.started': { total: number };
  'user-media.copy.dropped': { fileId: string };
  'user-media.copy.failed': { fileId: string; message: string };
  'user-media.copy.kept': { fileId: string };
  'user-media.copy.mismatch': { fileId: string };
  'user-media.copy.missing': { fileId: string };
  'user-media.copy.no-room': { fileId: string; bytes: number };
  'user-media.copy.remove-failed': { fileId: string; message: string };
  'user-media.copy.swept': { count: number };
  'user-media.import.completed': { registered: number; errors: number };
  'user-media.import.rejected': { count: number; total: number };
  'user-media.keep-copy.off': { deleteCopies: boolean; restored: number; kept: number };
  'user-media.keep-copy.on': { copyExisting: boolean };
  'user-media.playback-fault': { fileId: string; fault: string; extension: string | null };
  'user-media.poster.file-missing': { fileId: string };
  'user-media.poster.remove-failed': { fileId: string; message: string };
  'user-media.poster.saved': { fileId: string; bytes: number };
  'user-media.poster.too-small': { fileId: string; bytes: number };
  'user-media.poster.write-failed': { fileId: string; message: string };
  'user-media.relink.failed': { fileId: string; message: string };
  'user-media.relink.refused': { fileId: string; reason: string };
  'user-media.relinked': { fileId: string; changed: boolean };
  'user-media.removed': { fileId: string; slidesAffected: number; playlists: number };
  'user-media.start-failed': { message: string };
}
