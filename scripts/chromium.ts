import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from '@playwright/test';

/** The shell without windows comes first: it needs half the time. */
const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
];

/** The browser for the tests: the one named by CHROMIUM, one on the path, or Playwright's own. */
export function findChromium(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = names.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [process.env.CHROMIUM ?? '', ...onPath, chromium.executablePath()].find((file) => existsSync(file));
}

function install(): void {
  const mayAddPackages = existsSync('/usr/bin/apt-get') && process.getuid?.() === 0;
  if (mayAddPackages) {
    execFileSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
    const install = (name: string) =>
      spawnSync('apt-get', ['install', '-y', '-qq', name], { stdio: 'inherit' }).status === 0;
    if (install('chromium-headless-shell') || install('chromium')) return;
  }
  // Not every system has it as a package.
  const options = mayAddPackages ? ['--with-deps'] : [];
  spawnSync('npx', ['playwright', 'install', ...options, 'chromium'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
}

if (import.meta.main && !findChromium()) {
  try {
    install();
  } catch {
    // What is missing is said below.
  }
  if (!findChromium()) {
    console.error('The tests need Chromium: install it, or name its program in the variable CHROMIUM.');
    process.exit(1);
  }
}
