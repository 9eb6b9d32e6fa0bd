import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { canInstallPackages, findProgram, installPackages } from './packages.ts';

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
  const files = [process.env.CHROMIUM, findProgram(...programNames), chromium.executablePath()];
  return files.find((file) => file && existsSync(file));
}

function installChromium(): void {
  if (canInstallPackages && (installPackages('chromium-headless-shell') || installPackages('chromium')))
    return;
  // Without a Chromium package, Playwright downloads its own Chromium. `--with-deps` also installs the system libraries
  // that this Chromium needs.
  const options = canInstallPackages ? ['--with-deps'] : [];
  spawnSync('npx', ['playwright', 'install', ...options, 'chromium'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
}

if (import.meta.main && !findChromium()) {
  installChromium();
  if (!findChromium()) {
    console.error('The tests need Chromium: install it, or name its program in the variable CHROMIUM.');
    process.exit(1);
  }
}
