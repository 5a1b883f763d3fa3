/** The playlists that come with the account. */
export type IncludedPlaylistEvent =
  | 'defaults.install.completed'
  | 'defaults.install.ended'
  | 'defaults.install.entry-failed'
  | 'defaults.install.entry-installed'
  | 'defaults.install.entry-skipped'
  | 'defaults.install.entry-skipped-id'
  | 'defaults.install.entry-skipped-malformed'
  | 'defaults.install.fetch-failed'
  | 'defaults.install.hydrate-failed'
  | 'defaults.install.invalid-wrapper'
  | 'defaults.install.request-failed';
