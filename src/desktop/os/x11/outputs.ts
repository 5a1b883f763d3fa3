import type { X11Randr } from 'x11';
import type { Rect } from '../../types';
import { answered, type X11Connection } from './connection';

/** A connected and lit output of the graphics card. */
export interface X11Output {
  /** The connector's name, for example "HDMI-1"; it stays with the socket, if that is known. */
  readonly name: string;
  /** The monitor's own name, or the connector's where the monitor tells none; empty where nothing lasting is known of both. */
  readonly label: string;
  readonly bounds: Rect;
  /** In degrees, as the operator turned the picture. */
  readonly rotation: 0 | 90 | 180 | 270;
  /** Whether it is the computer's own panel. */
  readonly internal: boolean;
  readonly primary: boolean;
}

export interface X11Outputs {
  list(): Promise<readonly X11Output[]>;
  /** Called after an output was plugged, unplugged, moved or turned. */
  onChange(listener: () => void): void;
}

export async function createX11Outputs(x11: X11Connection): Promise<X11Outputs> {
  const { client, root } = x11;
  const randr = await answered<X11Randr>((answer) => client.require('randr', answer));

  async function readOutput(output: number, time: number, primary: number): Promise<X11Output | null> {
    const { crtc, name } = await answered<{ crtc: number; name: string }>((answer) =>
      randr.GetOutputInfo(output, time, answer),
    );
    // No controller feeds an output that is unplugged or switched off.
    if (crtc === 0) return null;
    const edidName = await x11.atom('EDID');
    const [picture, edid] = await Promise.all([
      answered<Rect & { rotation: number }>((answer) => randr.GetCrtcInfo(crtc, time, answer)),
      answered<{ data: Buffer }>((answer) => randr.GetOutputProperty(output, edidName, 0, 0, 64, false, false, answer)),
    ]);
    return {
      name,
      label: labelOf(edid.data, name),
      bounds: { x: picture.x, y: picture.y, width: picture.width, height: picture.height },
      rotation: degreesOf(picture.rotation),
      internal: isInternal(name),
      primary: output === primary,
    };
  }

  return {
    async list() {
      const [{ outputs, config_timestamp }, primary] = await Promise.all([
        answered<{ outputs: readonly number[]; config_timestamp: number }>((answer) =>
          randr.GetScreenResourcesCurrent(root, answer),
        ),
        answered<number>((answer) => randr.GetOutputPrimary(root, answer)),
      ]);
      const read = await Promise.all(outputs.map((output) => readOutput(output, config_timestamp, primary)));
      return read.filter((output) => output !== null);
    },
    onChange(listener) {
      randr.SelectInput(root, randr.NotifyMask.ScreenChange);
      client.on('event', ({ name }) => {
        if (name === 'RRScreenChangeNotify') listener();
      });
    },
  };
}

export function labelOf(edid: Buffer, connector: string): string {
  // The X server within Wayland counts on with each monitor that is plugged in, also one that was there before.
  const isOnlyCounted = /^XWAYLAND\d+$/.test(connector);
  return monitorNameOf(edid) ?? (isOnlyCounted ? '' : connector);
}

/** The name in a monitor's own description (EDID): one of four blocks of 18 bytes, padded by a line feed and blanks. */
function monitorNameOf(edid: Buffer): string | null {
  for (const start of [54, 72, 90, 108]) {
    const block = edid.subarray(start, start + 18);
    const isName = block.length === 18 && block.readUInt32BE(0) === 0xfc;
    if (isName) return block.subarray(5).toString('latin1').split('\n')[0]?.trim() || null;
  }
  return null;
}

export function isInternal(connector: string): boolean {
  return /^(eDP|LVDS|DSI)/i.test(connector);
}

/** The lowest four bits name the turn; the next two mirror the picture. */
function degreesOf(rotation: number): X11Output['rotation'] {
  if (rotation & 2) return 90;
  if (rotation & 4) return 180;
  return rotation & 8 ? 270 : 0;
}
