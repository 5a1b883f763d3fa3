import type { ComponentType } from 'react';
import { SlidePicker } from '../picker/slide-picker';
import { FinalStepPanel } from '../slide/final-step-panel';
import { SlidePanel } from '../slide/slide-panel';
import { SlideshowPanel } from '../slide/slideshow-panel';
import { TransitionPanel } from '../slide/transition-panel';
import type { PickerRequest } from './state/picker-request';

/** What stands beside the running order, by what is selected. Each is mounted anew for another slide or request. */
export interface SidePanels {
  readonly slide?: ComponentType<{ readonly slideId: string }>;
  readonly slideshow?: ComponentType<{ readonly slideId: string }>;
  /** The connector after the slide. */
  readonly transition?: ComponentType<{ readonly slideId: string }>;
  readonly final?: ComponentType;
  readonly picker?: ComponentType<{ readonly request: PickerRequest }>;
}

/** The one place that names the other screens' panels. Where none is named, the running order keeps its room. */
export const sidePanels: SidePanels = {
  slide: SlidePanel,
  slideshow: SlideshowPanel,
  transition: TransitionPanel,
  final: FinalStepPanel,
  picker: SlidePicker,
};
