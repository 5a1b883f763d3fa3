/** Slides that can play while something behind them is missing. */
export interface BackgroundIssues {
  /** Whether any of them can come from the store or the operator's account. */
  readonly canDownload: boolean;
  readonly slideAudioBgSlideIds: readonly string[];
  readonly autoPadBgFromSlideIds: readonly string[];
  readonly missingBgFileIds: readonly string[];
  readonly groupBgSlideIds: readonly string[];
  readonly groupBgFileIds: readonly string[];
  readonly groupBgVisualSlideIds: readonly string[];
  readonly groupBgAudioSlideIds: readonly string[];
}
