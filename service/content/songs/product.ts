import type { Asset, Product, Specification } from '../../catalogue/content';
import type { Score } from './score';

export interface SongParts {
  readonly slug: string;
  readonly score: Score;
  readonly publishedAt: number;
  readonly popularity: number;
  readonly under: readonly string[];
  readonly thumbnail: Asset;
  /** The same for both looks. */
  readonly packs: readonly Asset[];
  /** The song as a video over its own moving background, and over a plain colour. */
  readonly films: { readonly motion: Asset; readonly standard: Asset };
}

/** A song as the store sells it: in two looks, each with a video and the packages of its parts. */
export function songProduct({ slug, score, packs, films, ...shown }: SongParts): Product {
  const specifications = [
    { heading: 'Key', value: score.key },
    { heading: 'Tempo', value: `${score.bpm}` },
    { heading: 'Metre', value: score.time },
    { heading: 'Words and tune', value: score.writers.join(', ') },
  ];
  const look = (key: 'motion' | 'standard', title: string, value: string) => {
    const background: Specification = { heading: 'Background', value, key: 'background', value_key: key };
    const files = [...packs, films[key]];
    return {
      id: `var_${slug}_${key}`,
      title,
      description: score.about,
      files,
      specifications: [...specifications, background],
    };
  };
  return {
    ...shown,
    id: `prod_${slug}`,
    title: score.title,
    description: score.about,
    access: 'subscription',
    files: [],
    specifications,
    looks: [look('motion', 'Motion background', 'Motion'), look('standard', 'Standard background', 'Standard')],
  };
}
