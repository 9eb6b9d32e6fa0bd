import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';
import type {} from '@ionic/core';
import { type CDPSession, chromium, type Page } from '@playwright/test';
import { openAs, signIn } from '../e2e/fixtures.ts';
import { PostStore } from '../sandbox/features/feed/posts.ts';
import { type Sandbox, startSandbox } from '../sandbox/server.ts';
import { findChromium } from './chromium.ts';

/**
 * How long a lower mid-range phone takes to render the HTML with which this script measures the speed of a machine.
 * Developers' machines are about four times as fast.
 */
const PHONE_RENDER_TIME_MS = 320;
const POST_COUNT = 1000;
/** Scrolls as fast as a quick swipe: two to three screens a second. */
const SCROLL_STEP_PX = 40;
const postCardSelector = 'page-nuvra app-nuvra-post-card';

/** Compresses the app's files with Brotli, so that the sandbox sends them compressed, like a company's web server. */
function compressApp(): void {
  for (const file of globSync('dist/app/browser/**/*.{js,css}'))
    writeFileSync(`${file}.br`, brotliCompressSync(readFileSync(file)));
}

const executablePath = findChromium();
// Without this flag, the browser would free memory during the measurement, which would take half a second.
const browser = await chromium.launch({ executablePath, args: ['--js-flags=--no-memory-reducer'] });

/** Measures how long this machine takes for typical work: parsing HTML, applying styles and computing the layout. */
function measureRenderTime(): number {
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
 * Measures the speed of this machine, and slows the page down to the speed of a phone. Some machines change their speed
 * every few seconds: a `pause` between the measurements gives their typical speed.
 */
async function slowDownToPhoneSpeed(page: Page, devtools: CDPSession, pause = 0): Promise<void> {
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  const times: number[] = [];
  for (let i = 0; i < 12; i++) {
    times.push(await page.evaluate(measureRenderTime));
    await page.waitForTimeout(pause);
  }
  times.sort((one, other) => one - other);
  // With a pause after each measurement, the measurements take several seconds, and their median is the machine's
  // typical speed. Without pauses, the fastest measurement counts, because the browser still compiles the code during
  // the first measurements.
  const measuredTime = times[pause ? 6 : 0];
  await devtools.send('Emulation.setCPUThrottlingRate', {
    rate: Math.max(1, PHONE_RENDER_TIME_MS / measuredTime),
  });
}

async function openPageAtPhoneSpeed(
  sandbox: Sandbox,
  usedBrowser = browser,
): Promise<{ page: Page; devtools: CDPSession }> {
  const context = await usedBrowser.newContext({ viewport: { width: 390, height: 844 }, locale: 'pt-BR' });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await slowDownToPhoneSpeed(page, devtools);
  await devtools.send('Network.enable');
  // On desktop, the app would sign the user out during a long measurement.
  await page.goto(`${sandbox.url}/?platform=android`);
  return { page, devtools };
}

const printResult = (label: string, value: string, budget: string) =>
  console.log(`${label.padEnd(52)} ${value.padStart(10)}   budget ${budget}`);

/**
 * Measures how much data the browser downloads until the login form is ready. The result differs by up to 5 kB from run
 * to run: Ionic loads its code for taps, keys and the focus ring as soon as the browser is idle for the first time.
 */
async function measureDownloadSizeUntilLogin(sandbox: Sandbox): Promise<void> {
  const { page, devtools } = await openPageAtPhoneSpeed(sandbox);
  // Waits until the app has loaded the code that it loads in the background. The measurement must not count this code.
  await page.waitForLoadState('networkidle');
  await devtools.send('Network.setCacheDisabled', { cacheDisabled: true });
  let bytes = 0;
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));
  await page.reload();
  await page.locator('page-login input[type="password"]').waitFor();
  printResult('Sent until the login can be used', `${Math.round(bytes / 1000)} kB`, '200 kB');
  await page.context().close();
}

/** Measures the time from a reload until the feed displays the posts that are stored on the device. */
async function measureAppStartupTime(sandbox: Sandbox): Promise<void> {
  const { page, devtools } = await openPageAtPhoneSpeed(sandbox);
  await signIn(page);
  await page.locator(postCardSelector).first().waitFor();
  await page.waitForTimeout(3_000);
  sandbox.faults.addFault({ call: 'GET /nuvra/timeline', delay: 10_000 });
  // The page itself reports when the first post is visible. Playwright would notice that too late on a slow page.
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
    await slowDownToPhoneSpeed(page, devtools);
    // Playwright searches for elements with a script, which would slow the page down. A console message does not.
    const rowsReported = page.waitForEvent('console', (message) => message.text().startsWith('rows '));
    await page.reload();
    times.push(Number((await rowsReported).text().split(' ')[1]));
    await page.waitForTimeout(2_000);
  }
  sandbox.faults.removeAllFaults();
  const median = times.sort((a, b) => a - b)[7];
  printResult('Start with a session until stored rows show (median)', `${Math.round(median)} ms`, '800 ms');
  await page.context().close();
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Start time in microseconds. */
  ts: number;
  dur?: number;
  /** Processor time in microseconds. Unlike `dur`, it leaves out the time that other programs took. */
  tdur?: number;
}

/** Returns how many milliseconds the main thread worked for each frame. Frames before the event `mark` are left out. */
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
    // A frame's start is recorded while the frame's first task is already running. So each task belongs to the last
    // frame that started before the task ended.
    while (frameStarts[frame + 1] <= ts + dur) frame++;
    if (frame >= 0) times[frame] += tdur / 1000;
  }
  return times;
}

/** Measures how long the main thread works for each frame while the feed scrolls. */
async function measureScrollFrameTimes(sandbox: Sandbox): Promise<number[]> {
  const { page, devtools } = await openPageAtPhoneSpeed(sandbox);
  // Signs in without a click. With the mouse over the feed, the browser would search for the element below the mouse in
  // each frame.
  await openAs(page, sandbox, undefined, '/?platform=android');
  await page.locator(postCardSelector).first().waitFor();
  // Waits until the app has finished starting.
  await page.waitForTimeout(5_000);
  // Without a delay, the app would send a request and process the response while it renders a single frame. Over a real
  // network, the response arrives some frames later.
  sandbox.faults.addFault({ call: 'GET /nuvra/timeline', delay: 50 });
  await slowDownToPhoneSpeed(page, devtools, 1_000);
  // Frees the elements that measuring the machine's speed has created. The browser would otherwise free them while the
  // feed scrolls.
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
  sandbox.faults.removeAllFaults();
  await page.context().close();
  return frames;
}

async function printFrameTimesWhileScrolling(sandbox: Sandbox): Promise<void> {
  const runs: number[][] = [];
  for (let i = 0; i < 3; i++) runs.push(await measureScrollFrameTimes(sandbox));
  const frames = runs.sort((one, other) => Math.max(...one) - Math.max(...other))[1];
  printResult(
    `Most work for a frame of ${frames.length}, scrolling ${POST_COUNT} posts (median)`,
    `${Math.round(Math.max(...frames))} ms`,
    '50 ms',
  );
  printResult('  frames over the budget', String(frames.filter((time) => time > 50).length), '0');
}

/** Measures how long the app doesn't react after the user has tapped a photo of an album with 500 photos. */
async function measurePhotoOpening(sandbox: Sandbox): Promise<void> {
  const { page, devtools } = await openPageAtPhoneSpeed(sandbox);
  await openAs(page, sandbox, undefined, '/photo-book?platform=android');
  await page.getByText('Festa de 58 anos: todas as fotos').click();
  const photo = page.locator('page-photo-book-detail .grid img').first();
  await photo.waitFor();
  await page.waitForTimeout(3_000);
  await slowDownToPhoneSpeed(page, devtools);
  const longestTask = page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        let longest = 0;
        new PerformanceObserver((tasks) => {
          for (const { duration } of tasks.getEntries()) longest = Math.max(longest, duration);
        }).observe({ type: 'longtask' });
        setTimeout(() => resolve(longest), 15_000);
      }),
  );
  await photo.click();
  printResult('Longest pause when a photo of 500 opens', `${await longestTask} ms`, '800 ms');
  await page.context().close();
}

/** Measures how much memory remains in use after a detail page has been opened and closed many times. */
async function measureMemory(sandbox: Sandbox): Promise<void> {
  // Turns off the browser's optimizing compilers, because their compiled code would count as memory of the app.
  const flags = '--js-flags=--no-opt --no-maglev --no-sparkplug';
  const uncompiledBrowser = await chromium.launch({ executablePath, args: [flags] });
  const { page, devtools } = await openPageAtPhoneSpeed(sandbox, uncompiledBrowser);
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
await measureDownloadSizeUntilLogin(sandbox);
await measureAppStartupTime(sandbox);
await measureMemory(sandbox);
await measurePhotoOpening(sandbox);
const user = sandbox.company.people[0];
const seededPosts = sandbox.get(PostStore).listPostsVisibleTo(user);
for (let i = seededPosts.length; i < POST_COUNT; i++) {
  const { file, ...post } = seededPosts[i % seededPosts.length];
  sandbox.get(PostStore).addFeedPost(post).file = file;
}
await printFrameTimesWhileScrolling(sandbox);
await sandbox.close();
await browser.close();
