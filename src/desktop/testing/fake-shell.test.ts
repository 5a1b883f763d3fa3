/*
 * Plays a short session against the fake shell, and checks what it records, which roles its
 * channels answer, what its events tell and when it becomes ready.
 */
import { expect, test } from 'vitest';
import { createFakeShell, fakeDisplay } from './fake-shell';

test('records calls in order and plays pages, operator and system', async () => {
  const shell = createFakeShell();
  shell.app.setName('Some name');
  expect(shell.app.getPath('logs')).toBe('/home/operator/.config/Some name/logs');

  const window = shell.windows.create({ title: 'First', role: 'controller', bridge: 'controller.js' });
  window.show();
  expect(shell.calls.map(([name]) => name)).toEqual(['app.setName', 'app.getPath', 'windows.create', 'window1.show']);

  shell.messages.handle('songs:list', (query) => [query], ['controller']);
  await expect(shell.messages.invoke('controller', 'songs:list', 'a')).resolves.toEqual(['a']);
  // The channel was handled for `controller` alone, so another role is refused as if nobody
  // handled it.
  await expect(shell.messages.invoke('output', 'songs:list')).rejects.toThrow('No handler');

  const heard: string[] = [];
  shell.displays.on('added', ({ id }) => heard.push(`added ${id} of ${shell.displays.all().length}`));
  shell.app.on('window-all-closed', () => {
    throw new Error('first listener');
  });
  shell.app.on('window-all-closed', () => heard.push('all closed'));
  // Display 1 is unchanged and raises nothing. The list is replaced before the event, so the
  // listener counts two displays already.
  shell.displays.set([fakeDisplay(), fakeDisplay({ id: 2 })]);
  window.close();
  // A push to a closed window leaves no trace in `pushes`.
  window.page.push('state', 1);
  expect(heard).toEqual(['added 2 of 2', 'all closed']);
  expect(window.page.pushes).toEqual([]);
  // The listener that threw didn't keep the next one from hearing; its error landed here.
  expect(shell.errors).toHaveLength(1);
});

test('becomes ready when the test says so', async () => {
  const { app } = createFakeShell();
  const ready = app.whenReady();
  expect(app.isReady()).toBe(false);
  app.becomeReady();
  await ready;
  expect(app.isReady()).toBe(true);
});
