import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { expect, type Page } from '@playwright/test';
import type { AxeResults } from 'axe-core';

const source = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** Buttons on screen that a finger may miss; what overlays add to a small one counts. */
const missed = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const reach = 21;
    const edges = [
      [-reach, 0],
      [reach, 0],
      [0, -reach],
      [0, reach],
    ];
    const buttons = document.querySelectorAll('button, ion-button, ion-back-button, ion-menu-button');
    return [...buttons].flatMap((button) => {
      const { left, top, width, height } = button.getBoundingClientRect();
      const hits = ([x, y]: number[]) =>
        button.contains(document.elementFromPoint(left + width / 2 + x, top + height / 2 + y));
      if ((width >= 44 && height >= 44) || !hits([0, 0]) || edges.every(hits)) return [];
      const name = button.ariaLabel ?? button.textContent.trim();
      return [`under 44 px: ${button.localName} "${name}", ${Math.round(width)} × ${Math.round(height)}`];
    });
  });

/** Icons with a name that are hidden from screen readers all the same. */
const unread = (page: Page): Promise<string[]> =>
  page
    .locator('ion-icon[aria-label][aria-hidden]')
    .evaluateAll((icons) => icons.map(({ ariaLabel }) => `not read out: icon "${ariaLabel}"`));

/** What keeps people from using what is on screen: missing names and roles, weak contrast, small targets. */
async function barriers(page: Page): Promise<string[]> {
  const isThere = await page.evaluate(() => 'axe' in window);
  if (!isThere) await page.evaluate(source);
  const found = await page.evaluate(async () => {
    const { axe } = window as unknown as { axe: { run: (options: object) => Promise<AxeResults> } };
    const { violations } = await axe.run({
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
      resultTypes: ['violations'],
      // Browsers let the keys scroll what holds nothing to focus.
      rules: { 'scrollable-region-focusable': { enabled: false } },
    });
    return violations.flatMap(({ id, nodes }) =>
      nodes.map(({ target, failureSummary = '' }) => `${id} ${target.flat().join(' ')}: ${failureSummary}`),
    );
  });
  return [...found, ...(await missed(page)), ...(await unread(page))];
}

/** Call it with the screen open, as its users see it. */
export async function expectAccessible(page: Page, screen: string): Promise<void> {
  let found = await barriers(page);
  if (found.length) {
    // What is still fading in is pale for a moment.
    await page.waitForTimeout(500);
    found = await barriers(page);
  }
  expect.soft(found, screen).toEqual([]);
}
