import { defineConfig, devices } from '@playwright/test';
import { findChromium } from './scripts/chromium.ts';

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: process.env.CI ? 4 : '50%',
  // On a busy machine a correct test can fail, so failed tests are repeated. The report marks them as flaky.
  retries: 2,
  // Slow machines need these long timeouts.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  reporter: process.env.CI ? [['list']] : [['line']],
  use: {
    ...devices['Pixel 7'],
    locale: 'pt-BR',
    timezoneId: 'America/Sao_Paulo',
    // Recording a trace doubles the time of a test, so only repeated tests record one. `--trace on` records all.
    trace: 'on-first-retry',
    screenshot: 'only-on-failure',
    // On a busy machine, the browser may report its own language before Playwright has set that of the test.
    launchOptions: { executablePath: findChromium(), args: ['--accept-lang=pt-BR'] },
  },
});
