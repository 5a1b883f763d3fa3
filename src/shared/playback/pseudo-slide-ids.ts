/**
 * How the id of a slide begins that an expansion step made and no stored row stands behind. One that isn't listed here
 * would be taken for a stored slide.
 */
export const PSEUDO_ID_PREFIXES = {
  pad: 'pseudo_pad_',
  dynamicPad: 'dynamic_pad_',
  group: 'pseudo_group_',
} as const;
