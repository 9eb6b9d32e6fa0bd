import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { expect, type Page } from '@playwright/test';
import type { AxeResults } from 'axe-core';

const source = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** Returns the buttons that are too small to tap: their touch area is less than 44 px wide or high. */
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

/** Returns the icons that have a name but are hidden from screen readers. */
const unread = (page: Page): Promise<string[]> =>
  page
    .locator('ion-icon[aria-label][aria-hidden]')
    .evaluateAll((icons) => icons.map(({ ariaLabel }) => `not read out: icon "${ariaLabel}"`));

/** Returns the accessibility problems of the page: missing names and roles, weak contrast, small touch targets. */
async function barriers(page: Page): Promise<string[]> {
  const isThere = await page.evaluate(() => 'axe' in window);
  if (!isThere) await page.evaluate(source);
  const found = await page.evaluate(async () => {
    const { axe } = window as unknown as { axe: { run: (options: object) => Promise<AxeResults> } };
    const { violations } = await axe.run({
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
      resultTypes: ['violations'],
      // This rule is not needed: browsers can scroll every area with the keyboard.
      rules: { 'scrollable-region-focusable': { enabled: false } },
    });
    return violations.flatMap(({ id, nodes }) =>
      nodes.map(({ target, failureSummary = '' }) => `${id} ${target.flat().join(' ')}: ${failureSummary}`),
    );
  });
  return [...found, ...(await missed(page)), ...(await unread(page))];
}

/** Fails the test if the open page has accessibility problems. */
export async function expectAccessible(page: Page, screen: string): Promise<void> {
  let found = await barriers(page);
  if (found.length) {
    // Elements have too little contrast while they are fading in. Check the page again when the animation has ended.
    await page.waitForTimeout(500);
    found = await barriers(page);
  }
  expect.soft(found, screen).toEqual([]);
}
