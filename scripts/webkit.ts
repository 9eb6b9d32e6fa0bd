import { canInstallPackages, findProgram, installPackages } from './packages.ts';

/** Returns true if this computer can run tests in WebKit, the engine of Safari. Only Linux has these programs. */
export const hasWebKit = () => ['WebKitWebDriver', 'Xvfb'].every((name) => findProgram(name));

if (import.meta.main && !hasWebKit()) {
  const isInstalled =
    canInstallPackages && installPackages('--no-install-recommends', 'webkit2gtk-driver', 'xvfb');
  if (!hasWebKit()) {
    console.warn(
      "The tests in Safari's engine are skipped: they need the Linux packages webkit2gtk-driver and xvfb.",
    );
    // The packages were installed, but their programs are missing. Without an error, the tests would be skipped unnoticed.
    if (isInstalled) process.exit(1);
  }
}
