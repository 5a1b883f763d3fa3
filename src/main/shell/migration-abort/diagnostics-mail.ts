/** The link that opens a prepared mail to the brand's support, for the operator to add the newest log to. */
export function diagnosticsMailto({
  diagnosticsEmail,
  displayName,
  deviceId,
  appVersion,
  folderOpened,
}: {
  diagnosticsEmail: string;
  displayName: string;
  deviceId: string | null;
  appVersion: string;
  folderOpened: boolean;
}): string {
  const subject = deviceId || 'Unknown device';
  const where = folderOpened
    ? 'that has just opened, then send this message.'
    : '— Help & Support in the app shows where it is — then send this message.';
  const body = [
    `${displayName} could not open after updating on this computer.`,
    `Version: ${appVersion}`,
    `Device: ${subject}`,
    '',
    `Please attach the newest file from the diagnostics logs folder ${where}`,
  ].join('\n');
  return `mailto:${diagnosticsEmail}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
}
