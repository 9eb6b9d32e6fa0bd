import { spawn } from 'node:child_process';

/** The app, reloaded on every change, in front of a sandbox that restarts on its own changes. */
const commands = [
  ['node', '--watch', 'sandbox/main.ts', ...process.argv.slice(2)],
  ['ng', 'serve'],
];
for (const [command, ...args] of commands) {
  spawn(command, args, { stdio: 'inherit', shell: process.platform === 'win32' }).on('exit', () =>
    process.exit(),
  );
}
