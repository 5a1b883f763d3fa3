import type { DesktopApp } from './app';
import type { DesktopDisplays } from './displays';
import type { DesktopMedia } from './media';
import type { DesktopMenus } from './menus';
import type { DesktopMessages } from './messages';
import type {
  DesktopDialogs,
  DesktopNetwork,
  DesktopPower,
  DesktopSecrets,
  DesktopSound,
  DesktopSpelling,
  DesktopSystem,
  DesktopUpdater,
} from './os';
import type { DesktopWindows } from './windows';

export type * from './app';
export type * from './displays';
export type * from './events';
export type * from './media';
export type * from './menus';
export type * from './messages';
export type * from './os';
export type * from './windows';

/**
 * What the desktop shell offers an application: one record of modules, handed over by the entry point.
 * Another shell can take this one's place by offering the same record.
 */
export interface DesktopShell {
  readonly app: DesktopApp;
  readonly windows: DesktopWindows;
  readonly menus: DesktopMenus;
  readonly dialogs: DesktopDialogs;
  readonly displays: DesktopDisplays;
  readonly power: DesktopPower;
  readonly sound: DesktopSound;
  readonly system: DesktopSystem;
  readonly spelling: DesktopSpelling;
  readonly messages: DesktopMessages;
  readonly media: DesktopMedia;
  readonly network: DesktopNetwork;
  readonly secrets: DesktopSecrets;
  readonly updater: DesktopUpdater;
}
