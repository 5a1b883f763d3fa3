import type { Screens } from './frame/views/content-views';

/** Every screen by the view that shows it: the one place that knows them all. */
export const screens: Screens = {};
