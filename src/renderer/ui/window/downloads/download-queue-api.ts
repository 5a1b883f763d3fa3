import type { CorvaneAPI } from '../../../../preload/corvane-api';
import type { AllDownloadedFiles } from '../../../../shared/ipc/downloads';
import { chooseBridge, hasOperations } from '../tools/choose-bridge';

type Manager = CorvaneAPI['downloadManager'];

/** What the queue needs of a bridge; one that can't give orders still shows the queue. */
export interface DownloadQueueApi {
  readonly downloadManager: { readonly getAllDownloads: () => Promise<Partial<AllDownloadedFiles>> } & Partial<
    Pick<Manager, 'getStatus' | 'cancelDownload' | 'resumeDownload' | 'pause' | 'resume'>
  >;
  readonly on: CorvaneAPI['on'];
}

/** The queue over it stays empty. */
export const nullDownloadQueueApi = (): DownloadQueueApi => ({
  downloadManager: { getAllDownloads: async () => ({}) },
  on: () => () => undefined,
});

const isDownloadQueueApi = (value: unknown): value is DownloadQueueApi =>
  hasOperations(value, 'downloadManager.getAllDownloads', 'on');

export const resolveDownloadQueueApi = (fromShell: unknown): DownloadQueueApi =>
  chooseBridge(fromShell, isDownloadQueueApi, nullDownloadQueueApi());
