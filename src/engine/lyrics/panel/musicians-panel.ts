import type { MusiciansView } from '../../../shared/songs/lyrics/lyric-choices';
import type { CornerPanel, PanelSetting } from './corner-panel';
import { createPagedPanel } from './paged-panel';
import { createScrollingPanel } from './scrolling-panel';

/** The corner panel in the view that the band has chosen. */
export function createMusiciansPanel(setting: PanelSetting, view: MusiciansView): CornerPanel {
  return view === 'scrolling'
    ? createScrollingPanel(setting)
    : createPagedPanel(setting, { turning: view === 'pageTurn' });
}
