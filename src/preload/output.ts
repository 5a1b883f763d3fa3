/*
 * Puts two frozen globals on the output window's page, both over the same bridge: playbackApi in
 * the output role, and the rows of outputAPI.
 */
import { type OutputAPI, surfaces } from '../shared/ipc/surfaces';
import { bridgeOf } from './bridge-of';
import type { DesktopBridge } from './desktop-bridge';
import { expose } from './expose';
import { createPlaybackApi } from './playback-api';

declare const desktopBridge: DesktopBridge;

declare global {
  interface Window {
    readonly outputAPI: OutputAPI;
  }
}

expose('playbackApi', createPlaybackApi(desktopBridge, 'output'));
expose('outputAPI', bridgeOf(surfaces.output.outputAPI.rows, desktopBridge));
