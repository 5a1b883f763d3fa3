import type { CountIn } from '../../../shared/settings/count-in';
import { isObject } from '../../../shared/values/json';

/** The stored choice applies only while the audible window has an output for its click. */
export interface CountInInForce {
  countIn(): CountIn;
  /** Takes a window's report of its click; anything but a plain yes is a no. */
  takeClickOutput(report: unknown): void;
  settingChanged(): void;
}

export function countInInForce(setting: () => CountIn, changed: () => void): CountInInForce {
  let clickPlays = false;

  return {
    countIn: () => (clickPlays ? setting() : 'off'),
    takeClickOutput(report) {
      const plays = isObject(report) && report.plays === true;
      if (plays === clickPlays) return;
      clickPlays = plays;
      changed();
    },
    settingChanged: changed,
  };
}
