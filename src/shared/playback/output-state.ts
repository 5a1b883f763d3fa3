/** Whether the room sees and hears the service in the output window, which is only there while a display is found for it. */
export interface OutputWindowState {
  /** False: the controller's own stage is what the room sees and hears. */
  readonly open: boolean;
  /** `held` plays on unseen until its display is back; `lost` has crashed or was closed. Null where none was opened. */
  readonly state: 'open' | 'held' | 'lost' | null;
}
