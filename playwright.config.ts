import { defineConfig, devices } from '@playwright/test';
import { findChromium } from './scripts/chromium.ts';

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: process.env.CI ? 4 : '50%',
  // A test may fail only because the machine is busy. The report still marks it as flaky.
  retries: process.env.CI ? 2 : 0,
  // Slow machines need these limits. On fast ones they cost nothing.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  reporter: process.env.CI ? [['list']] : [['line']],
  use: {
    ...devices['Pixel 7'],
    locale: 'pt-BR',
    timezoneId: 'America/Sao_Paulo',
    // Recording a trace doubles the time of a test. `--trace on` records the one that you investigate.
    trace: 'on-first-retry',
    screenshot: 'only-on-failure',
    // On a busy machine, the browser may report its own language before Playwright has set that of the test.
    launchOptions: { executablePath: findChromium(), args: ['--accept-lang=pt-BR'] },
  },
});
