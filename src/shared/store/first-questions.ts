import { contract } from '../ipc';
import type { TenantConfig } from '../tenant/config';
import { landingSection } from '../tenant/sections';
import { recordOf } from '../values/json';
import { pageOf } from './first-page';

/** What the window needs for its first picture: whether somebody is signed in, and what the section that it opens in shows. */
export function firstQuestions(
  tenant: TenantConfig,
): readonly (readonly [channel: string, ...args: readonly unknown[]])[] {
  const { auth, catalogue } = contract;
  const storeId = landingSection(tenant) === 'store' && tenant.store?.lockedStoreId;
  return [
    [auth.getCredentials.channel],
    ...(storeId
      ? ([
          [catalogue.getStore.channel, storeId],
          [catalogue.listProducts.channel, pageOf(storeId)],
        ] as const)
      : []),
  ];
}

/** The Store's reads fail with an answer that says so. */
export const isFailedRead = (answer: unknown): boolean => recordOf(answer).ok === false;
