import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** True on Debian and Ubuntu for the user "root", as in CI. */
export const canInstallPackages = existsSync('/usr/bin/apt-get') && process.getuid?.() === 0;

/** Returns the path of the first of these programs that is installed. */
export function findProgram(...names: string[]): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names
    .flatMap((name) => folders.map((folder) => join(folder, name)))
    .find((file) => existsSync(file));
}

/** Returns false if a package is unknown or can't be downloaded. */
export function installPackages(...names: string[]): boolean {
  const runAptGet = (...args: string[]) =>
    spawnSync('apt-get', ['-qq', ...args], {
      stdio: 'inherit',
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }).status === 0;
  runAptGet('update');
  return runAptGet('install', '-y', ...names);
}
