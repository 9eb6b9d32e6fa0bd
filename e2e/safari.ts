import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { writeFile } from 'node:fs/promises';
import { Builder, By, Capabilities, until, type WebDriver, type WebElement } from 'selenium-webdriver';
import { demoUsers, expect, test as base } from './fixtures';

/** Runs in the browser. Returns null if no visible element matches, or if it is still moving. */
async function findLastRestingElement(selector: string, text: string): Promise<Element | null> {
  const listElements = (root: ParentNode): Element[] =>
    [...root.querySelectorAll('*')].flatMap((element) => [
      element,
      ...(element.shadowRoot ? listElements(element.shadowRoot) : []),
    ]);
  const element = listElements(document)
    .filter((element) => element.matches(selector) && element.checkVisibility())
    .filter((element) => `${element.ariaLabel} ${element.textContent}`.includes(text))
    .at(-1);
  if (!element) return null;
  element.scrollIntoView({ block: 'nearest' });
  const { x, y } = element.getBoundingClientRect();
  await new Promise((resolve) => setTimeout(resolve, 100));
  const later = element.getBoundingClientRect();
  return later.x === x && later.y === y ? element : null;
}

/**
 * Runs in the browser. When a file chooser opens, an automated WebKit cancels it at once. This function hides that from
 * the app, and adds the chooser's element to the page, where the test can select a file.
 */
function keepFileChoosersOpen(): void {
  HTMLInputElement.prototype.click = function () {
    const keepOpen = (event: Event) => {
      event.stopImmediatePropagation();
      document.body.append(this);
    };
    this.addEventListener('cancel', keepOpen, { capture: true, once: true });
    HTMLElement.prototype.click.call(this);
  };
}

/**
 * The app in WebKit, the engine of Safari and of all browsers on iPhones. Playwright can't control the WebKit that Linux
 * has as a package, so this class uses WebDriver.
 */
export class Safari {
  readonly driver: WebDriver;
  private readonly url: string;

  constructor(driver: WebDriver, url: string) {
    this.driver = driver;
    this.url = url;
  }

  /** Opens the app at this address, with the user signed in. */
  async open(address: string, username: string = demoUsers.ordinary): Promise<void> {
    await this.driver.get(`${this.url}/sandbox/as/${username}?${new URLSearchParams({ to: address })}`);
  }

  /** Waits for an element that matches the selector and contains the text. If there are several, returns the last one. */
  async find(selector: string, text = ''): Promise<WebElement> {
    let element = null as WebElement | null;
    await expect(async () => {
      element = await this.driver.executeScript(findLastRestingElement, selector, text);
      expect(element, `${selector} "${text}" is visible`).not.toBeNull();
    }).toPass({ timeout: 30_000 });
    return element!;
  }

  async tap(selector: string, text?: string): Promise<void> {
    // Tapping fails while something covers the element, such as a menu that is still closing.
    await expect(async () => (await this.find(selector, text)).click()).toPass({ timeout: 30_000 });
  }

  /** Types into the focused field. */
  async type(...keys: string[]): Promise<void> {
    await this.driver
      .switchTo()
      .activeElement()
      .sendKeys(...keys);
  }

  /** Taps the button that opens the file chooser, and selects a file there. */
  async chooseFile(button: string, text: string, path: string): Promise<void> {
    await this.driver.executeScript(keepFileChoosersOpen);
    await this.tap(button, text);
    const chooser = until.elementLocated(By.css('body > input[type=file]'));
    const input = await this.driver.wait(chooser, 5_000, 'WebKit has not opened a file chooser.');
    await input.sendKeys(path);
    await this.driver.executeScript((element: Element) => element.remove(), input);
  }
}

/** Starts a program that ends with this process, even if this process is killed. */
const startProgram = (name: string, args: string[], variables?: Record<string, string>) =>
  spawn('setpriv', ['--pdeathsig=TERM', name, ...args], {
    env: { ...process.env, ...variables },
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });

export const test = base.extend<{ safari: Safari }>({
  safari: async ({ sandbox }, use, testInfo) => {
    // Xvfb is a screen in memory. It chooses a free number and writes it to file descriptor 3.
    const screen = startProgram('Xvfb', ['-displayfd', '3', '-screen', '0', '1024x1000x24']);
    const screenNumber = Number(await once(screen.stdio[3]!, 'data'));
    const address = `http://127.0.0.1:${20_000 + screenNumber}`;
    const webDriver = startProgram('WebKitWebDriver', [`--port=${20_000 + screenNumber}`], {
      DISPLAY: `:${screenNumber}`,
      // Otherwise, the browser would open on the developer's own screen if it uses Wayland.
      GDK_BACKEND: 'x11',
      // This locale has no language. The app is then in Portuguese.
      LC_ALL: 'C.UTF-8',
      TZ: 'America/Sao_Paulo',
    });
    try {
      await expect(() => fetch(`${address}/status`)).toPass({ timeout: 30_000 });
      const capabilities = new Capabilities({ browserName: 'MiniBrowser' });
      const driver = await new Builder().usingServer(address).withCapabilities(capabilities).build();
      await driver.manage().window().setRect({ x: 0, y: 0, width: 447, height: 882 });
      await use(new Safari(driver, sandbox.url));
      if (testInfo.status !== testInfo.expectedStatus) {
        const path = testInfo.outputPath('screenshot.png');
        await writeFile(path, await driver.takeScreenshot(), 'base64');
        testInfo.attachments.push({ name: 'screenshot', path, contentType: 'image/png' });
      }
    } finally {
      webDriver.kill();
      // The browser ends with its screen.
      screen.kill();
    }
  },
});
