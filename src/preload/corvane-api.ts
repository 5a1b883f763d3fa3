import { type contract, pushChannelsOf } from '../shared/ipc';
import type { SurfaceOf } from '../shared/ipc/define';
import { type Subscribe, type SubscribeFor, surfaces } from '../shared/ipc/surfaces';
import type { TenantConfig } from '../shared/tenant/config';
import { attempt } from '../shared/values/attempt';
import { textOrNull } from '../shared/values/json';
import { bridgeOf } from './bridge-of';
import type { DesktopBridge } from './desktop-bridge';
import { subscriber } from './subscriber';

type Facade = SurfaceOf<typeof contract>;

/** The controller's way to the main process: every row of the contract, and what the bridge adds to them. */
export interface CorvaneAPI extends Facade {
  readonly userMedia: Facade['userMedia'] & {
    /** The path of a file that the operator dropped on the page; null when it has none. */
    pathForFile(file: File): string | null;
  };
  readonly diagnostics: Facade['diagnostics'] & { readonly onUploadProgress: Subscribe<'diag:upload-progress'> };
  /** Null when the brand configuration couldn't be read. */
  readonly tenant: { readonly config: TenantConfig | null };
  readonly menu: { readonly onAction: Subscribe<'menu:action'> };
  readonly on: SubscribeFor<'controller'>;
}

declare global {
  interface Window {
    readonly corvaneAPI: CorvaneAPI;
  }
}

export function createCorvaneApi(desktop: DesktopBridge, config: TenantConfig | null): CorvaneAPI {
  const facade = bridgeOf(surfaces.controller.corvaneAPI.rows, desktop);
  const on = subscriber(desktop, pushChannelsOf('controller'), 'corvaneAPI: the controller window');
  return {
    ...facade,
    userMedia: {
      ...facade.userMedia,
      pathForFile: (file) => attempt(() => textOrNull(desktop.pathForFile(file)), null),
    },
    diagnostics: { ...facade.diagnostics, onUploadProgress: (listener) => on('diag:upload-progress', listener) },
    tenant: { config },
    menu: { onAction: (listener) => on('menu:action', listener) },
    on,
  };
}
