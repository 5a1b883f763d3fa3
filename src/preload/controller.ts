/*
 * Gives the controller's page its two frozen globals. The brand configuration is read once from
 * the start arguments and serves both corvaneAPI and the title.
 */
import { createCorvaneApi } from './corvane-api';
import type { DesktopBridge } from './desktop-bridge';
import { expose } from './expose';
import { createPlaybackApi } from './playback-api';
import { applyDocumentTitle, tenantConfigFrom } from './tenant-config';

declare const desktopBridge: DesktopBridge;

const tenant = tenantConfigFrom(desktopBridge.startArguments);
expose('playbackApi', createPlaybackApi(desktopBridge, 'controller'));
expose('corvaneAPI', createCorvaneApi(desktopBridge, tenant));
applyDocumentTitle(tenant);
