import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';
import type {} from '@ionic/core';
import { type CDPSession, chromium, type Page } from '@playwright/test';
import { openAs, signIn } from '../e2e/fixtures.ts';
import { PostStore } from '../sandbox/features/feed/posts.ts';
import { type Sandbox, startSandbox } from '../sandbox/server.ts';
import { findChromium } from './chromium.ts';

/**
 * The time that `measureYardstick` takes on a lower mid-range phone, in milliseconds. Developers' machines need a quarter of
 * it.
 */
const PHONE_YARDSTICK_MS = 320;
const POST_COUNT = 1000;
/** Pixels scrolled for each frame: a fast swipe that passes two to three screens a second. */
const SCROLL_STEP_PX = 40;
const postCardSelector = 'page-nuvra app-nuvra-post-card';

/** Compresses each file once at the highest level, as a company's web server should. */
function compressApp(): void {
  for (const file of globSync('dist/app/browser/**/*.{js,css}'))
    writeFileSync(`${file}.br`, brotliCompressSync(readFileSync(file)));
}

const executablePath = findChromium();
// A slowed-down page looks idle. The browser would free memory during the scrolling, which takes half a second.
const browser = await chromium.launch({ executablePath, args: ['--js-flags=--no-memory-reducer'] });

/** Measures how long this machine takes for typical work: parsing HTML, applying styles and computing the layout. */
function measureYardstick(): number {
  const start = performance.now();
  const container = document.body.appendChild(document.createElement('div'));
  for (let round = 0; round < 8; round++) {
    const row = (_: unknown, i: number) =>
      `<div class="a${i}"><p style="padding:${i % 7}px">row <b>${i * round}</b></p><button>x${i}</button></div>`;
    container.innerHTML = Array.from({ length: 300 }, row).join('');
    void container.offsetHeight;
  }
  container.remove();
  return performance.now() - start;
}

/**
 * Slows the page down to a phone's speed, whatever this machine's speed and load. Some machines change their speed
 * every few seconds. For long measurements, pass a `pause` between the rounds, so that they cover such changes.
 */
async function slowDown(page: Page, devtools: CDPSession, pause = 0): Promise<void> {
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  const times: number[] = [];
  for (let i = 0; i < 12; i++) {
    times.push(await page.evaluate(measureYardstick));
    await page.waitForTimeout(pause);
  }
  times.sort((one, other) => one - other);
  // Without pauses the fastest round counts, because browsers compile code during the first ones. Otherwise the median
  // counts.
  const measuredTime = times[pause ? 6 : 0];
  await devtools.send('Emulation.setCPUThrottlingRate', {
    rate: Math.max(1, PHONE_YARDSTICK_MS / measuredTime),
  });
}

async function openSlowedPage(
  sandbox: Sandbox,
  usedBrowser = browser,
): Promise<{ page: Page; devtools: CDPSession }> {
  const context = await usedBrowser.newContext({ viewport: { width: 390, height: 844 }, locale: 'pt-BR' });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await slowDown(page, devtools);
  await devtools.send('Network.enable');
  // On desktop, the app would sign the user out during a long measurement.
  await page.goto(`${sandbox.url}/?platform=android`);
  return { page, devtools };
}

const printResult = (label: string, value: string, budget: string) =>
  console.log(`${label.padEnd(52)} ${value.padStart(10)}   budget ${budget}`);

/** Measures how much data the browser receives until the login form can be used. */
async function measureFirstDownload(sandbox: Sandbox): Promise<void> {
  const { page, devtools } = await openSlowedPage(sandbox);
  // After the login page, the app loads further code, which must not be counted. Wait for it before the measured
  // reload.
  await page.waitForLoadState('networkidle');
  await devtools.send('Network.setCacheDisabled', { cacheDisabled: true });
  let bytes = 0;
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));
  await page.reload();
  await page.locator('page-login input[type="password"]').waitFor();
  printResult('Sent until the login can be used', `${Math.round(bytes / 1000)} kB`, '200 kB');
  await page.context().close();
}

/** Measures the time from a reload during a session until the first pod displays its stored rows. */
async function measureStoredStart(sandbox: Sandbox): Promise<void> {
  const { page, devtools } = await openSlowedPage(sandbox);
  await signIn(page);
  await page.locator(postCardSelector).first().waitFor();
  await page.waitForTimeout(3_000);
  sandbox.faults.add({ call: 'GET /nuvra/timeline', delay: 10_000 });
  // The page reports the time itself: a query from outside would wait until the processor is idle.
  await page.addInitScript((selector) => {
    const check = () => {
      const shown = document
        .querySelector<HTMLElement>(selector)
        ?.checkVisibility({ visibilityProperty: true });
      if (shown && !document.querySelector('app-splash-screen')) console.log('rows', performance.now());
      else requestAnimationFrame(check);
    };
    requestAnimationFrame(check);
  }, postCardSelector);
  const times: number[] = [];
  for (let i = 0; i < 15; i++) {
    await slowDown(page, devtools);
    // Waits for a console message, because waiting for an element would run Playwright's own script in the page.
    const rowsReported = page.waitForEvent('console', (message) => message.text().startsWith('rows '));
    await page.reload();
    times.push(Number((await rowsReported).text().split(' ')[1]));
    await page.waitForTimeout(2_000);
  }
  sandbox.faults.clear();
  const median = times.sort((a, b) => a - b)[7];
  printResult('Start with a session until stored rows show (median)', `${Math.round(median)} ms`, '800 ms');
  await page.context().close();
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** In microseconds, as are `dur` and `tdur`. */
  ts: number;
  dur?: number;
  /** The processor time within `dur`, without interruptions by other programs. */
  tdur?: number;
}

/** Returns how long the page's main thread has worked for each frame since the mark, in milliseconds. */
function getFrameTimes(trace: Buffer, mark: string): number[] {
  const { traceEvents } = JSON.parse(trace.toString()) as { traceEvents: TraceEvent[] };
  const { pid, tid, ts: start } = traceEvents.find(({ name }) => name === mark)!;
  const events = traceEvents
    .filter((event) => event.pid === pid && event.tid === tid && event.ts >= start)
    .sort((one, other) => one.ts - other.ts);
  const frameStarts = events.filter(({ name }) => name === 'BeginMainThreadFrame').map(({ ts }) => ts);
  const times = frameStarts.map(() => 0);
  let frame = -1;
  for (const { name, ts, dur = 0, tdur = dur } of events) {
    if (name !== 'ThreadControllerImpl::RunTask') continue;
    // A frame's start is recorded during the first task of that frame.
    while (frameStarts[frame + 1] <= ts + dur) frame++;
    if (frame >= 0) times[frame] += tdur / 1000;
  }
  return times;
}

/** Measures the work for each frame while the feed scrolls. */
async function measureScrolling(sandbox: Sandbox): Promise<number[]> {
  const { page, devtools } = await openSlowedPage(sandbox);
  // Signs in without a click. With a mouse over the feed, the browser would look for the element below it at each step.
  await openAs(page, sandbox, undefined, '/?platform=android');
  await page.locator(postCardSelector).first().waitFor();
  // Wait until the app has started, which `measureStoredStart` measures.
  await page.waitForTimeout(5_000);
  // On a real network, no response arrives within the frame that has sent the request.
  sandbox.faults.add({ call: 'GET /nuvra/timeline', delay: 50 });
  await slowDown(page, devtools, 1_000);
  // Otherwise the elements that `measureYardstick` has created would be freed during the scrolling.
  await devtools.send('HeapProfiler.collectGarbage');
  await browser.startTracing(page, {
    categories: ['toplevel', 'blink.user_timing', 'disabled-by-default-devtools.timeline.frame'],
  });
  await page.evaluate(async (step) => {
    const content = document.querySelector<HTMLIonContentElement>('page-nuvra ion-content')!;
    const scroller = await content.getScrollElement();
    performance.mark('scrolling');
    for (let i = 0; i < 3_000; i++) {
      scroller.scrollTop += step;
      await new Promise(requestAnimationFrame);
    }
  }, SCROLL_STEP_PX);
  const frames = getFrameTimes(await browser.stopTracing(), 'scrolling');
  sandbox.faults.clear();
  await page.context().close();
  return frames;
}

async function reportScrolling(sandbox: Sandbox): Promise<void> {
  const runs: number[][] = [];
  for (let i = 0; i < 3; i++) runs.push(await measureScrolling(sandbox));
  const frames = runs.sort((one, other) => Math.max(...one) - Math.max(...other))[1];
  printResult(
    `Most work for a frame of ${frames.length}, scrolling ${POST_COUNT} posts (median)`,
    `${Math.round(Math.max(...frames))} ms`,
    '50 ms',
  );
  printResult('  frames over the budget', String(frames.filter((time) => time > 50).length), '0');
}

/** Measures how much memory remains in use after a detail page has been opened and closed many times. */
async function measureMemory(sandbox: Sandbox): Promise<void> {
  // Turns the browser's optimizing compilers off. Optimized code needs additional memory, which is not the app's.
  const flags = '--js-flags=--no-opt --no-maglev --no-sparkplug';
  const uncompiledBrowser = await chromium.launch({ executablePath, args: [flags] });
  const { page, devtools } = await openSlowedPage(sandbox, uncompiledBrowser);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await signIn(page);
  const openAndClose = async (times: number) => {
    for (let i = 0; i < times; i++) {
      await page.locator(postCardSelector).first().getByText('Escreva um comentário').click();
      await page.locator('page-nuvra-detail ion-back-button').click();
      await page.locator('page-nuvra-detail').waitFor({ state: 'detached' });
    }
    await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize;
  };
  const before = await openAndClose(10);
  const after = await openAndClose(100);
  const growth = (after / before - 1) * 100;
  printResult('Memory after a detail was opened 100 times', `${growth.toFixed(1)} %`, 'within 5 %');
  await uncompiledBrowser.close();
}

compressApp();
const sandbox = await startSandbox({ compress: true });
await measureFirstDownload(sandbox);
await measureStoredStart(sandbox);
await measureMemory(sandbox);
const user = sandbox.company.people[0];
const seededPosts = sandbox.get(PostStore).listVisibleTo(user);
for (let i = seededPosts.length; i < POST_COUNT; i++) {
  const { file, ...post } = seededPosts[i % seededPosts.length];
  sandbox.get(PostStore).add(post).file = file;
}
await reportScrolling(sandbox);
await sandbox.close();
await browser.close();
