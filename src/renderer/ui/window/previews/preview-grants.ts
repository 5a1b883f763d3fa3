import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { reasonOf } from '../../../../shared/log';

/** Where a clip can be heard for a while; else why not, with the service's status where it refused. */
export type PreviewUrl =
  | { readonly ok: true; readonly url: string }
  | { readonly ok: false; readonly reason: string; readonly status?: number | null };

/** The addresses that clips are streamed from: each is asked for when it is wanted, and again once it has lapsed. */
export interface PreviewGrants {
  previewUrlFor(endpoint: string): Promise<PreviewUrl>;
  /** Its address doesn't play. */
  forget(endpoint: string): void;
}

/** What is handed out last has to reach its player in time. */
const PREVIEW_GRANT_MARGIN_SEC = 30;
/** For a grant that doesn't say. */
const USUAL_LIFE_MS = 270_000;

export function createPreviewGrants({
  media,
  now,
}: {
  readonly media: Pick<CorvaneAPI['media'], 'getStreamUrl'>;
  readonly now: () => number;
}): PreviewGrants {
  const granted = new Map<string, { readonly url: string; readonly spentAtMs: number }>();

  async function mint(endpoint: string): Promise<PreviewUrl> {
    // Without an item's ids: with them, a lapsed clip would be renewed as the whole file.
    const answer = await media.getStreamUrl({ streamEndpoint: endpoint });
    if ('streamError' in answer) {
      const { message, statusCode } = answer.streamError;
      return { ok: false, reason: message, status: statusCode };
    }
    const { streamUrl: url, expiresAt } = answer;
    if (!url) return { ok: false, reason: 'no answer' };
    const spentAtMs = expiresAt === null ? now() + USUAL_LIFE_MS : (expiresAt - PREVIEW_GRANT_MARGIN_SEC) * 1000;
    granted.set(endpoint, { url, spentAtMs });
    return { ok: true, url };
  }

  return {
    async previewUrlFor(endpoint) {
      const held = granted.get(endpoint);
      if (held && now() < held.spentAtMs) return { ok: true, url: held.url };
      return mint(endpoint).catch((failure) => ({ ok: false, reason: reasonOf(failure) }));
    },
    forget: (endpoint) => void granted.delete(endpoint),
  };
}
