import { recordOf, textOrNull } from '../../shared/values/json';
import type { ApiRequest } from '../utils/http';
import { type ApiPort, createApiPort } from './api-port';
import type { FileTransfers } from './file-transfers';

/** The service as the downloads see it. */
export interface DownloadHttpPort extends FileTransfers {
  /** Takes an endpoint as a path or as a whole address. */
  readonly apiRequest: ApiPort['request'];
  /** The signed address behind a preview's endpoint; null when there is none. */
  fetchPreviewUrl(endpoint: string): Promise<string | null>;
  apiBaseUrl(): Promise<string>;
}

export function createDownloadHttpPort({
  apiRequest,
  apiBase,
  transfers,
}: {
  readonly apiRequest: ApiRequest;
  apiBase(): string;
  readonly transfers: FileTransfers;
}): DownloadHttpPort {
  return {
    ...transfers,
    apiRequest: createApiPort(apiRequest).request,
    async fetchPreviewUrl(endpoint) {
      const { success, data } = await apiRequest({ url: endpoint, method: 'GET' });
      const { serve, preview } = recordOf(data);
      return success ? textOrNull(recordOf(serve ?? preview).url) : null;
    },
    apiBaseUrl: async () => apiBase(),
  };
}
