import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from '@playwright/test';

/** Headless Chromium comes first, because tests run twice as fast in it. */
const programNames = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
];

/** Finds the browser for the tests: the one named by the variable CHROMIUM, one in the PATH, or Playwright's own. */
export function findChromium(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = programNames.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [process.env.CHROMIUM ?? '', ...onPath, chromium.executablePath()].find((file) => existsSync(file));
}

function installChromium(): void {
  const mayAddPackages = existsSync('/usr/bin/apt-get') && process.getuid?.() === 0;
  if (mayAddPackages) {
    execFileSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
    const installPackage = (name: string) =>
      spawnSync('apt-get', ['install', '-y', '-qq', name], { stdio: 'inherit' }).status === 0;
    if (installPackage('chromium-headless-shell') || installPackage('chromium')) return;
  }
  // Without a Chromium package, Playwright downloads its own Chromium. `--with-deps` also installs the system libraries
  // that this Chromium needs.
  const options = mayAddPackages ? ['--with-deps'] : [];
  spawnSync('npx', ['playwright', 'install', ...options, 'chromium'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
}

if (import.meta.main && !findChromium()) {
  try {
    installChromium();
  } catch {
    // The error message below tells what to install.
  }
  if (!findChromium()) {
    console.error('The tests need Chromium: install it, or name its program in the variable CHROMIUM.');
    process.exit(1);
  }
}
