import { contract } from '../shared/ipc';
import { firstStore, pageOf } from '../shared/store/first-page';
import type { TenantConfig } from '../shared/tenant/config';
import type { Question } from './ask-early';

/** What the window needs for its first picture: whether somebody is signed in, and what the section that it opens in shows. */
export function firstQuestions(tenant: TenantConfig | null): readonly Question[] {
  if (!tenant) return [];
  const { auth, catalogue } = contract;
  const storeId = firstStore(tenant);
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
