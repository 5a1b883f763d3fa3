import type { PlaybackLogRow } from '../../../../../shared/ipc/reporting';

/** A report of a play that says nothing but what is given. */
export const playRow = (row: Partial<PlaybackLogRow>): PlaybackLogRow => ({
  id: 1,
  session_id: null,
  serve_id: null,
  file_id: null,
  event: null,
  context: null,
  milestone: null,
  position: null,
  duration_played: null,
  error: null,
  event_timestamp: null,
  created_at: null,
  sent_at: null,
  rejected: 0,
  file_title: null,
  product_title: null,
  item_title: null,
  ...row,
});
