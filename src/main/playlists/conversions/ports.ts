/*
 * Names the repositories, transaction, log and callbacks that the slide conversions share; each
 * conversion is handed the whole set and takes from it what it uses.
 */
import type { OrderUpkeep } from '../order/order-upkeep';
import type { PlaylistsGround } from '../ports';
import type { ReportSlidesChanged } from '../reports/slide-changes';
import type { WriteLegacyColumns } from '../save/write-columns';

/** What a slide needs to become something else. */
export interface ConversionPorts
  extends Pick<PlaylistsGround, 'playlists' | 'files' | 'markFileUsed' | 'transact' | 'log'> {
  readonly writeLegacyColumns: WriteLegacyColumns;
  readonly reconcilePlaylistOrder: OrderUpkeep['reconcilePlaylistOrder'];
  readonly reportSlidesChanged: ReportSlidesChanged;
}
