/*
 * Tells the main process what the operator does on the page, and shows the menus that come back. A
 * right-click sends a description of its target and remembers the word there, which a later
 * `desktop:select-word` selects. A menu request carries an id that returns with the choice. The
 * listeners are never taken off, so a second call to `reportInput` in one document would report
 * everything twice.
 */
import { isPageKey, keyInputOf } from '../menus/accelerator';
import type { MenuModel } from '../menus/model';
import type { ContextMenuRequest } from '../types';
import { showMenu } from './menu/menu';
import type { Transport } from './transport';
import { type WrittenWord, wordAtCaret } from './word-at-caret';

/** Tells the main process of keys, right-clicks and the keyboard focus, and draws the menus it asks for. */
export function reportInput(transport: Transport): void {
  let pointer = { x: 0, y: 0 };
  // Capturing on the window sees the pointer before the page's elements can stop the event;
  // passive holds because the handler cancels nothing.
  const capture = { capture: true, passive: true };
  const followPointer = ({ clientX, clientY }: MouseEvent) => {
    pointer = { x: clientX, y: clientY };
  };
  addEventListener('pointermove', followPointer, capture);
  addEventListener('contextmenu', followPointer, capture);

  for (const type of ['keydown', 'keyup'] as const) {
    addEventListener(
      type,
      (event) => {
        const input = keyInputOf(event);
        if (!isPageKey(input)) event.preventDefault();
        // Events made by scripts may lose their default above, but are not passed on as keys the
        // operator pressed.
        if (event.isTrusted) transport.send('desktop:key', input);
      },
      true,
    );
  }
  keepSize();

  let clicked: WrittenWord | null = null;
  addEventListener('contextmenu', (event) => {
    // This listener bubbles, so the page's own handlers come first, and a page that cancels the
    // event to draw its own menu keeps it.
    if (event.defaultPrevented) return;
    event.preventDefault();
    // The innermost element, even inside an open shadow tree, where `event.target` would name only
    // the host.
    const [target] = event.composedPath();
    const request = describeTarget(target);
    clicked = request.isEditable ? wordAtCaret(target) : null;
    transport.send('desktop:context-menu', request, clicked?.text ?? '');
  });
  transport.on('desktop:select-word', () => clicked?.select());
  addEventListener('input', () => transport.send('desktop:writing'), { ...capture, once: true });

  transport.on('desktop:menu', (request) => {
    const { id, model, at } = request as { id: number; model: MenuModel; at?: { x: number; y: number } };
    void showMenu(model, at ?? pointer).then((chosen) => transport.send('desktop:menu-chosen', id, chosen));
  });

  addEventListener('focus', () => transport.send('desktop:focus', true));
  addEventListener('blur', () => transport.send('desktop:focus', false));
  // The focus may have come before the listener was there.
  if (document.hasFocus()) transport.send('desktop:focus', true);
}

/** The wheel with Control held would enlarge the page. Only then is it listened to, since that slows scrolling. */
function keepSize(): void {
  // Kept as one function, so that key repeats add no second listener and the release removes the
  // same one. It needs `passive: false`, or the browser may ignore `preventDefault` on the
  // window's wheel events.
  const refuse = (event: WheelEvent) => event.preventDefault();
  addEventListener('keydown', ({ key }) => {
    if (key === 'Control') addEventListener('wheel', refuse, { passive: false });
  });
  addEventListener('keyup', ({ key }) => {
    if (key === 'Control') removeEventListener('wheel', refuse);
  });
}

function describeTarget(target: EventTarget | undefined): ContextMenuRequest {
  // `selectionStart` is null for inputs without a text selection, such as checkboxes.
  const isField =
    target instanceof HTMLTextAreaElement || (target instanceof HTMLInputElement && target.selectionStart !== null);
  const isEditable = isField
    ? !target.readOnly && !target.disabled
    : target instanceof HTMLElement && target.isContentEditable;
  const selectionText = isField
    ? target.value.slice(target.selectionStart ?? 0, target.selectionEnd ?? 0)
    : String(getSelection() ?? '');
  // The text of a password field is never sent, and cut and copy are off; pasting stays possible.
  const isSecret = target instanceof HTMLInputElement && target.type === 'password';
  const hasSelection = selectionText !== '' && !isSecret;
  return {
    isEditable,
    selectionText: isSecret ? '' : selectionText,
    // The browser tells its spelling to nobody: the main process judges the word.
    misspelledWord: '',
    suggestions: [],
    editFlags: {
      canCut: isEditable && hasSelection,
      canCopy: hasSelection,
      canPaste: isEditable,
      canSelectAll: isField ? target.value !== '' : true,
    },
  };
}
