import { AVAILABILITY_FILTER_NAME, createAvailabilityFilter } from './availability';
import { type ExpansionRegistry, SLIDESHOW_EXPANSION_NAME } from './chain';
import { AUTO_PAD_EXPANSION_NAME, type AutoPadPorts, createAutoPadExpansion } from './pads/auto-pad-expansion';
import { createServiceMusicBed, type ServiceMusicBedPorts } from './service-music-bed';
import { createSlideshowExpansion, type SlideshowExpansionPorts } from './slideshow/slideshow-expansion';

export type ExpansionPorts = Omit<SlideshowExpansionPorts, 'packageBed'> & ServiceMusicBedPorts & AutoPadPorts;

/** The steps that run whatever the brand names. */
export const DEFAULT_EXPANSION_IDS = [SLIDESHOW_EXPANSION_NAME, AVAILABILITY_FILTER_NAME, AUTO_PAD_EXPANSION_NAME];

/** Slideshows come first: a slideshow's row has no file, and without it its slides would be left behind. The pads come last, between slides that play. */
export function expansionRegistry(ports: ExpansionPorts): ExpansionRegistry {
  return {
    [SLIDESHOW_EXPANSION_NAME]: () => createSlideshowExpansion({ ...ports, packageBed: createServiceMusicBed(ports) }),
    [AVAILABILITY_FILTER_NAME]: () => createAvailabilityFilter(ports.log),
    [AUTO_PAD_EXPANSION_NAME]: () => createAutoPadExpansion(ports),
  };
}
