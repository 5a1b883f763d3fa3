import type { Transport } from './transport';

/**
 * Knows the paths behind the files that the operator drops on the page or chooses in a field. Only the main process can
 * ask for them, so the page hears of the files once their paths are there.
 */
export function createFilePaths(transport: Transport): { pathOf(file: File): string } {
  const paths = new WeakMap<File, string>();

  async function learn(files: readonly File[]): Promise<void> {
    // The main process finds the files under a name that nobody else knows.
    const name = crypto.randomUUID();
    Object.defineProperty(window, name, { value: files, configurable: true });
    try {
      const found = await transport.invoke('desktop:file-paths', name, files.length);
      for (const [index, path] of (Array.isArray(found) ? found : []).entries()) {
        const file = files[index];
        if (file) paths.set(file, String(path));
      }
    } finally {
      Reflect.deleteProperty(window, name);
    }
  }

  function hold(event: Event, files: readonly File[], again: () => Event): void {
    const target = event.target;
    event.stopImmediatePropagation();
    void learn(files)
      .catch(reportError)
      .then(() => target?.dispatchEvent(again()));
  }

  addEventListener(
    'drop',
    (event) => {
      const files = [...(event.dataTransfer?.files ?? [])];
      if (!event.isTrusted || files.length === 0) return;
      event.preventDefault();
      // What was dropped can be read only now.
      const dropped = new DataTransfer();
      for (const file of files) dropped.items.add(file);
      const { clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey } = event;
      const keys = { ctrlKey, shiftKey, altKey, metaKey };
      const place = { clientX, clientY, screenX, screenY, bubbles: true, cancelable: true, composed: true };
      hold(event, [...dropped.files], () => new DragEvent('drop', { ...place, ...keys, dataTransfer: dropped }));
    },
    true,
  );

  for (const type of ['input', 'change']) {
    addEventListener(
      type,
      (event) => {
        const field = event.target;
        if (!event.isTrusted || !(field instanceof HTMLInputElement) || !field.files?.length) return;
        hold(event, [...field.files], () => new Event(type, { bubbles: true, composed: type === 'input' }));
      },
      true,
    );
  }

  return { pathOf: (file) => paths.get(file) ?? '' };
}
