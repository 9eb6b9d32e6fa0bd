import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';
import type {} from '@ionic/core';
import { type CDPSession, chromium, type Page } from '@playwright/test';
import { openAs, signIn } from '../e2e/fixtures.ts';
import { Posts } from '../sandbox/features/feed/posts.ts';
import { type Sandbox, start } from '../sandbox/server.ts';
import { findChromium } from './chromium.ts';

/** How long a phone of the lower middle takes for the yardstick, in milliseconds: four times a developer's machine. */
const PHONE = 320;
const POSTS = 1000;
/** Pixels a frame: a brisk swipe, two to three screens a second. */
const SCROLL_STEP = 40;
const card = 'page-nuvra app-nuvra-post-card';

/** As a company's web server should have it: each file compressed once, as well as can be. */
function compressApp(): void {
  for (const file of globSync('dist/app/browser/**/*.{js,css}'))
    writeFileSync(`${file}.br`, brotliCompressSync(readFileSync(file)));
}

const executablePath = findChromium();
// A page slowed down seems idle: the browser would give memory back to the system amid the scrolling, for half a second.
const browser = await chromium.launch({ executablePath, args: ['--js-flags=--no-memory-reducer'] });

/** What the start and the scrolling of an app are made of. */
function yardstick(): number {
  const start = performance.now();
  const place = document.body.appendChild(document.createElement('div'));
  for (let round = 0; round < 8; round++) {
    const row = (_: unknown, i: number) =>
      `<div class="a${i}"><p style="padding:${i % 7}px">row <b>${i * round}</b></p><button>x${i}</button></div>`;
    place.innerHTML = Array.from({ length: 300 }, row).join('');
    void place.offsetHeight;
  }
  place.remove();
  return performance.now() - start;
}

/**
 * Slows the page down to a phone's speed, however fast this machine is, and however busy just now. Some machines change
 * their speed every few seconds: what takes a minute meets it all, and needs rounds with a pause between them.
 */
async function slowDown(page: Page, devtools: CDPSession, pause = 0): Promise<void> {
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  const times: number[] = [];
  for (let i = 0; i < 12; i++) {
    times.push(await page.evaluate(yardstick));
    await page.waitForTimeout(pause);
  }
  times.sort((one, other) => one - other);
  // The best round, as the browser is still compiling the first ones; over a while, the typical one.
  const own = times[pause ? 6 : 0];
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: Math.max(1, PHONE / own) });
}

async function open(sandbox: Sandbox, by = browser): Promise<{ page: Page; devtools: CDPSession }> {
  const context = await by.newContext({ viewport: { width: 390, height: 844 }, locale: 'pt-BR' });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await slowDown(page, devtools);
  await devtools.send('Network.enable');
  // As on a phone, where nobody is signed out for watching.
  await page.goto(`${sandbox.url}/?platform=android`);
  return { page, devtools };
}

const show = (what: string, value: string, budget: string) =>
  console.log(`${what.padEnd(52)} ${value.padStart(10)}   budget ${budget}`);

/** What the browser has received when the login form can be filled in. */
async function firstDownload(sandbox: Sandbox): Promise<void> {
  const { page, devtools } = await open(sandbox);
  // What comes after the login, from this first start, does not count.
  await page.waitForLoadState('networkidle');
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
  const { page, devtools } = await open(sandbox);
  await signIn(page);
  await page.locator(card).first().waitFor();
  await page.waitForTimeout(3_000);
  sandbox.faults.add({ call: 'GET /nuvra/timeline', delay: 10_000 });
  // The page itself takes the time: an answer from outside waits until the processor is free.
  await page.addInitScript((card) => {
    const look = () => {
      const shown = document.querySelector<HTMLElement>(card)?.checkVisibility({ visibilityProperty: true });
      if (shown && !document.querySelector('app-cover')) console.log('rows', performance.now());
      else requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  }, card);
  const times: number[] = [];
  for (let i = 0; i < 15; i++) {
    await slowDown(page, devtools);
    // Asked for it, the page would run the asker's own script as well.
    const shown = page.waitForEvent('console', (message) => message.text().startsWith('rows '));
    await page.reload();
    times.push(Number((await shown).text().split(' ')[1]));
    await page.waitForTimeout(2_000);
  }
  sandbox.faults.clear();
  const median = times.sort((a, b) => a - b)[7];
  show('Start with a session until stored rows show (median)', `${Math.round(median)} ms`, '800 ms');
  await page.context().close();
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** In microseconds, like the two below. */
  ts: number;
  dur?: number;
  /** Without the time that other programs took from it. */
  tdur?: number;
}

/** How long the page itself worked for each frame since the mark, in milliseconds. */
function frameTimes(trace: Buffer, mark: string): number[] {
  const { traceEvents } = JSON.parse(trace.toString()) as { traceEvents: TraceEvent[] };
  const { pid, tid, ts: start } = traceEvents.find(({ name }) => name === mark)!;
  const events = traceEvents
    .filter((event) => event.pid === pid && event.tid === tid && event.ts >= start)
    .sort((one, other) => one.ts - other.ts);
  const begins = events.filter(({ name }) => name === 'BeginMainThreadFrame').map(({ ts }) => ts);
  const times = begins.map(() => 0);
  let frame = -1;
  for (const { name, ts, dur = 0, tdur = dur } of events) {
    if (name !== 'ThreadControllerImpl::RunTask') continue;
    // A frame begins within its first task.
    while (begins[frame + 1] <= ts + dur) frame++;
    if (frame >= 0) times[frame] += tdur / 1000;
  }
  return times;
}

/** The work for each frame while the feed goes by. */
async function scroll(sandbox: Sandbox): Promise<number[]> {
  const { page, devtools } = await open(sandbox);
  // Without a click: no mouse rests on a phone's screen, where each step of the scrolling would look for what it meets.
  await openAs(page, sandbox, undefined, '/?platform=android');
  await page.locator(card).first().waitFor();
  // The start is measured above.
  await page.waitForTimeout(5_000);
  // No network answers within the frame that asks.
  sandbox.faults.add({ call: 'GET /nuvra/timeline', delay: 50 });
  await slowDown(page, devtools, 1_000);
  // The yardstick's thousands of elements would be cleared up amid the scrolling.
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
  }, SCROLL_STEP);
  const frames = frameTimes(await browser.stopTracing(), 'scrolling');
  sandbox.faults.clear();
  await page.context().close();
  return frames;
}

async function scrolling(sandbox: Sandbox): Promise<void> {
  const runs: number[][] = [];
  for (let i = 0; i < 3; i++) runs.push(await scroll(sandbox));
  const frames = runs.sort((one, other) => Math.max(...one) - Math.max(...other))[1];
  show(
    `Most work for a frame of ${frames.length}, scrolling ${POSTS} posts (median)`,
    `${Math.round(Math.max(...frames))} ms`,
    '50 ms',
  );
  show('  frames over the budget', String(frames.filter((time) => time > 50).length), '0');
}

/** What a screen leaves behind when it has been opened and closed again and again. */
async function memory(sandbox: Sandbox): Promise<void> {
  // What is used often is compiled ever better, and takes more room: that is the browser's own affair.
  const flags = '--js-flags=--no-opt --no-maglev --no-sparkplug';
  const interpreter = await chromium.launch({ executablePath, args: [flags] });
  const { page, devtools } = await open(sandbox, interpreter);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await signIn(page);
  const visit = async (times: number) => {
    for (let i = 0; i < times; i++) {
      await page.locator(card).first().getByText('Escreva um comentário').click();
      await page.locator('page-nuvra-detail ion-back-button').click();
      await page.locator('page-nuvra-detail').waitFor({ state: 'detached' });
    }
    await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize;
  };
  const before = await visit(10);
  const after = await visit(100);
  const growth = (after / before - 1) * 100;
  show('Memory after a detail was opened 100 times', `${growth.toFixed(1)} %`, 'within 5 %');
  await interpreter.close();
}

compressApp();
const sandbox = await start({ compress: true });
await firstDownload(sandbox);
await storedStart(sandbox);
await memory(sandbox);
const reader = sandbox.company.people[0];
const seeded = sandbox.get(Posts).visibleTo(reader);
for (let i = seeded.length; i < POSTS; i++) {
  const { file, ...post } = seeded[i % seeded.length];
  sandbox.get(Posts).add(post).file = file;
}
await scrolling(sandbox);
await sandbox.close();
await browser.close();
