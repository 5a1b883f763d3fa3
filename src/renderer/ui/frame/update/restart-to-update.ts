import { leaveWindow } from '../../window/leaving/leaving';
import type { ShellApi } from '../../window/shell-api';

/** Once nothing is left that the restart would take with it. */
export async function restartToUpdate({ update }: Pick<ShellApi, 'update'>): Promise<void> {
  if (await leaveWindow()) await update.restartAndUpdate();
}
