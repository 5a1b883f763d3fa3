import type { BridgeSettings } from '../wire/settings';
import type { DesktopBridge } from './bridge-types';
import { withEarlyAnswers, withoutOldAnswers } from './early-answers';
import { createFilePaths } from './file-paths';
import { actAsFrame } from './frame';
import { reportInput } from './input';
import { askBeforeLeaving } from './links';
import { acceptMediaAddresses, createMediaAddresses } from './media-addresses';
import { keepTitle } from './title';
import { createTransport } from './transport';

/** Runs in each document of a window before its own scripts; only the window's bridge script is given the answer. */
export function connect(settings: BridgeSettings): DesktopBridge {
  const transport = withEarlyAnswers(createTransport(settings.key), withoutOldAnswers(settings.firstQuestions));
  const filePaths = createFilePaths(transport);
  acceptMediaAddresses(createMediaAddresses(settings.schemes, location.origin));
  reportInput(transport);
  askBeforeLeaving(transport);
  actAsFrame(transport, settings);
  keepTitle(transport, settings.title);
  reportFirstPaint(() => transport.send('desktop:painted'));
  const giveSign = () => transport.send('desktop:pong');
  transport.on('desktop:ping', giveSign);
  // The document before this one may have been asked.
  giveSign();

  return {
    ...transport,
    startArguments: settings.startArguments,
    pathForFile: filePaths.pathOf,
  };
}

/** The frame after the one in which the built document was first drawn; it comes in a window that is still hidden too. */
function reportFirstPaint(report: () => void): void {
  addEventListener('DOMContentLoaded', () => requestAnimationFrame(() => requestAnimationFrame(report)));
}
