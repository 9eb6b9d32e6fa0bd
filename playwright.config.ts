import { defineConfig, devices } from '@playwright/test';
import { findChromium } from './scripts/chromium.ts';

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: process.env.CI ? 4 : '50%',
  // A busy machine may fail a test that is sound; the report still names it.
  retries: process.env.CI ? 2 : 0,
  // Machines that also do other work are slow; on a fast one these limits cost nothing.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  reporter: process.env.CI ? [['list']] : [['line']],
  use: {
    ...devices['Pixel 7'],
    locale: 'pt-BR',
    timezoneId: 'America/Sao_Paulo',
    // Recording takes as long as the test itself; `--trace on` does it for the one that is looked into.
    trace: 'on-first-retry',
    screenshot: 'only-on-failure',
    // A busy browser may be asked for its language before it knows that of the test.
    launchOptions: { executablePath: findChromium(), args: ['--accept-lang=pt-BR'] },
  },
});
