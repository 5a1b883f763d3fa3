import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';

/**
 * Sound and pictures in real time, on a machine that others may use too: a computer that can't keep up clicks as a fault
 * would, so what fails has to fail each time. The report names a test that needed another try.
 */
const realTime = { retry: 2 };

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['src/**/*.test.ts', 'service/**/*.test.ts', 'scripts/*.test.mjs'],
          exclude: ['**/*.page.test.ts'],
        },
      },
      // What the controller's window draws, mounted in a real browser and pressed as a person would.
      {
        publicDir: 'src/renderer/ui/public',
        test: {
          name: 'views',
          include: ['src/renderer/ui/**/*.test.tsx'],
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
      // Modules of the pages that only a real browser can judge: sound, video, pixels.
      {
        test: {
          ...realTime,
          name: 'page',
          include: ['src/**/*.page.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: 2,
          sequence: { groupOrder: 2 },
        },
      },
      // The built application, driven as a person would.
      {
        test: {
          ...realTime,
          name: 'whole',
          include: ['e2e/**/*.test.ts'],
          testTimeout: 120_000,
          hookTimeout: 120_000,
          maxWorkers: 2,
          sequence: { groupOrder: 3 },
        },
      },
    ],
  },
});
