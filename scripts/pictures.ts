// Takes the README's screenshots of the app and writes them to `docs/`.
import { mkdirSync, writeFileSync } from 'node:fs';
import { type Browser, type BrowserContextOptions, chromium, devices, type Page } from '@playwright/test';
import { openAs } from '../e2e/fixtures.ts';
import { demoUsers } from '../sandbox/seed/people.ts';
import { type Sandbox, startSandbox } from '../sandbox/server.ts';
import { findChromium } from './chromium.ts';

const OUTPUT_FOLDER = 'docs';
const WEBP_QUALITY = 0.75;

interface Picture {
  name: string;
  /** The address of the page in the app. */
  address: string;
  device: BrowserContextOptions;
  /** Brings the app into the state that the screenshot shows, for example by opening a conversation. */
  prepare: (page: Page) => Promise<unknown>;
}

const phone: BrowserContextOptions = {
  ...devices['Pixel 7'],
  viewport: { width: 390, height: 780 },
  deviceScaleFactor: 1.5,
};
const desktop: BrowserContextOptions = { viewport: { width: 1280, height: 780 }, deviceScaleFactor: 1 };
const waitForFeed = (page: Page) => page.getByRole('article').first().waitFor();

const pictures: readonly Picture[] = [
  { name: 'feed-phone', address: '/', device: phone, prepare: waitForFeed },
  {
    name: 'conversation-phone',
    address: '/message',
    device: phone,
    prepare: async (page) => {
      await page.locator('app-conversation-row').first().click();
      await page.locator('app-post-bubble').last().waitFor();
    },
  },
  { name: 'feed-desktop', address: '/', device: desktop, prepare: waitForFeed },
];

/** Playwright saves screenshots only as PNG or JPEG, so the browser itself converts them to WebP. */
async function convertToWebp(page: Page, png: Buffer): Promise<Buffer> {
  const base64 = await page.evaluate(
    async ([source, quality]) => {
      const image = new Image();
      image.src = `data:image/png;base64,${source}`;
      await image.decode();
      const canvas = document.createElement('canvas');
      [canvas.width, canvas.height] = [image.width, image.height];
      canvas.getContext('2d')!.drawImage(image, 0, 0);
      return canvas.toDataURL('image/webp', quality).split(',')[1];
    },
    [png.toString('base64'), WEBP_QUALITY] as const,
  );
  return Buffer.from(base64, 'base64');
}

async function takePicture(browser: Browser, sandbox: Sandbox, picture: Picture): Promise<void> {
  const context = await browser.newContext({ locale: 'pt-BR', ...picture.device });
  const page = await context.newPage();
  await openAs(page, sandbox, demoUsers.ordinary, picture.address);
  await picture.prepare(page);
  await page.waitForLoadState('networkidle');
  const webp = await convertToWebp(page, await page.screenshot({ animations: 'disabled' }));
  writeFileSync(`${OUTPUT_FOLDER}/${picture.name}.webp`, webp);
  console.log(`${picture.name}.webp: ${Math.round(webp.length / 1000)} kB`);
  await context.close();
}

mkdirSync(OUTPUT_FOLDER, { recursive: true });
const sandbox = await startSandbox();
const browser = await chromium.launch({ executablePath: findChromium(), args: ['--accept-lang=pt-BR'] });
for (const picture of pictures) await takePicture(browser, sandbox, picture);
await browser.close();
await sandbox.close();
