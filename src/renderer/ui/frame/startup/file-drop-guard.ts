let isInstalled = false;

/** A file dropped where nothing takes it does nothing: the window would otherwise open it. Text can still be dragged. */
export function installFileDropGuard(): void {
  if (isInstalled || typeof window === 'undefined') return;
  isInstalled = true;
  for (const type of ['dragover', 'drop'] as const) window.addEventListener(type, refuseFiles);
}

function refuseFiles(event: DragEvent): void {
  if (!event.dataTransfer?.types.includes('Files')) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = 'none';
}
