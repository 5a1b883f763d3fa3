/** Media files: served to the windows, streamed from the store, measured. */
export type MediaEvent =
  | 'media.stream.error'
  | 'media.stream.file-missing'
  | 'media.stream.not-found'
  | 'media.stream.song-file-not-found'
  | 'stream.grant.remint-failed'
  | 'stream.grant.reminted'
  | 'stream.serve.403'
  | 'stream.serve.failed'
  | 'stream.serve.recovered'
  | 'stream.serve.retry-failed'
  | 'editor.preview.report.start'
  | 'probe.duration.failed';
