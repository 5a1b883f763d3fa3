import { readdirSync, readFileSync } from 'node:fs';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';

/** What records the room and hears each gap in its sound. */
const recorded = readdirSync(new URL('e2e', import.meta.url))
  .filter((name) => name.endsWith('.test.ts'))
  .map((name) => `e2e/${name}`)
  .filter((file) => /\/record-(room|outputs)'/.test(readFileSync(new URL(file, import.meta.url), 'utf8')));

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['src/**/*.test.ts', 'service/**/*.test.ts', 'scripts/**/*.test.mjs'],
          exclude: ['**/*.page.test.ts'],
          // Some try hundreds of random orders, on a computer that may be busy.
          testTimeout: 30_000,
        },
      },
      // What the controller's window draws, mounted in a real browser and pressed as a person would.
      {
        publicDir: 'src/renderer/ui/public',
        // One that is found only while tests run reloads their page, and they fail.
        optimizeDeps: {
          include: [
            '@dnd-kit/core',
            '@dnd-kit/sortable',
            '@melloware/coloris',
            'react',
            'react/jsx-dev-runtime',
            'react-dom',
            'vitest-browser-react',
            'zustand',
            'zustand/react/shallow',
            'zustand/shallow',
            'zustand/vanilla',
          ],
        },
        test: {
          name: 'views',
          include: ['src/renderer/ui/**/*.test.tsx'],
          testTimeout: 30_000,
          sequence: { groupOrder: 1 },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: {
                executablePath: process.env.DESKTOP_BROWSER ?? '/usr/bin/chromium',
                args: ['--autoplay-policy=no-user-gesture-required'],
              },
            }),
            instances: [{ browser: 'chromium', viewport: { width: 1280, height: 800 } }],
          },
        },
      },
      // The built application, driven as a person would. It mostly waits, so that several share the computer.
      {
        test: {
          name: 'whole',
          include: ['e2e/**/*.test.ts'],
          exclude: recorded,
          testTimeout: 120_000,
          hookTimeout: 120_000,
          maxWorkers: 4,
          sequence: { groupOrder: 2 },
        },
      },
      // Modules of the pages that only a real browser can judge: sound, video, pixels. In real time, what shares the computer
      // with them is heard and seen: there are few at once, and nothing else beside them.
      {
        test: {
          name: 'page',
          include: ['src/**/*.page.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: 2,
          sequence: { groupOrder: 3 },
        },
      },
      // The built application, as the room sees and hears it.
      {
        test: {
          name: 'room',
          include: recorded,
          testTimeout: 120_000,
          hookTimeout: 120_000,
          maxWorkers: 2,
          sequence: { groupOrder: 3 },
        },
      },
    ],
  },
});
