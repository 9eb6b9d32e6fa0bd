import { type CDPSession, chromium, type Page } from '@playwright/test';
import { signIn } from '../e2e/fixtures.ts';
import { type Sandbox, start } from '../sandbox/server.ts';
import { findChromium } from './chromium.ts';

/** A phone of the lower middle is about so much slower than a developer's machine. */
const SLOWDOWN = 4;

const browser = await chromium.launch({ executablePath: findChromium() });

async function open(sandbox: Sandbox): Promise<{ page: Page; devtools: CDPSession }> {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'pt-BR' });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
  await devtools.send('Network.enable');
  await page.goto(sandbox.url);
  return { page, devtools };
}

const show = (what: string, value: string, budget: string) =>
  console.log(`${what.padEnd(52)} ${value.padStart(10)}   budget ${budget}`);

/** What the browser has received when the login form can be filled in. */
async function firstDownload(sandbox: Sandbox): Promise<void> {
  const { page, devtools } = await open(sandbox);
  await devtools.send('Network.setCacheDisabled', { cacheDisabled: true });
  let bytes = 0;
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));
  await page.reload();
  await page.locator('page-login input[type="password"]').waitFor();
  show('Sent until the login can be used', `${Math.round(bytes / 1000)} kB`, '200 kB');
  await page.context().close();
}

/** From the address to the first pod's stored rows, with a session. */
async function storedStart(sandbox: Sandbox): Promise<void> {
  const { page } = await open(sandbox);
  await signIn(page);
  const rows = page.locator('page-nuvra app-nuvra-post-card');
  await rows.first().waitFor();
  await page.waitForTimeout(3_000);
  sandbox.faults.add({ call: 'GET /nuvra/timeline', delay: 10_000 });
  const times: number[] = [];
  for (let i = 0; i < 5; i++) {
    await page.reload({ waitUntil: 'commit' });
    await rows.first().waitFor();
    times.push(await page.evaluate(() => performance.now()));
  }
  sandbox.faults.clear();
  show(
    'Start with a session until stored rows show (median)',
    `${Math.round(times.sort((a, b) => a - b)[2])} ms`,
    '1000 ms',
  );
  await page.context().close();
}

const sandbox = await start();
await firstDownload(sandbox);
await storedStart(sandbox);
await sandbox.close();
await browser.close();
