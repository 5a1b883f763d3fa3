import type { Pictures } from './picture';

/**
 * Every screen's pictures, by file. Apart from the gallery, whose own sheets have to come first: what is gathered here is
 * loaded before anything else of this file.
 */
export const pictures = import.meta.glob<Pictures>('../**/*.pictures.tsx', { import: 'default', eager: true });
