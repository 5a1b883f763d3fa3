/** Media files: served to the windows, streamed from the store, measured. */
export interface MediaEvents {
  'media.stream.error': { fileId: string; error: string; message: string };
  'media.stream.file-missing': { fileId: string };
  'media.stream.not-found': { fileId: string };
  'media.stream.song-file-not-found': { fileId: string };
  'stream.grant.remint-failed': { fileId: string | null | undefined; reason: string };
  'stream.grant.reminted': {
    fileId: string | null | undefined;
    secondsToExpiry: number;
    /**
     * Unlike `secondsToExpiry`, which has to be a number, this one may be null or undefined, so a
     * reader of the event has to handle both before calculating with it.
     */
    endpointsExpire: number | null | undefined;
    expired: boolean;
  };
  'stream.serve.403': { fileId: string | null | undefined };
  'stream.serve.failed': {
    fileId: string | null | undefined;
    /**
     * Null stands for a failure without a status number; the field isn't optional, so an emitter
     * has to pass it explicitly.
     */
    status: number | null;
    canRemint: boolean;
    reason: string;
  };
  'stream.serve.recovered': { fileId: string | null | undefined };
  'stream.serve.retry-failed': { fileId: string | null | undefined };
  'editor.preview.report.start': { fileId: string };
  'probe.duration.failed': { reason: string };
}
