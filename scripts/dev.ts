import { spawn } from 'node:child_process';

const isPortOption = (option: string) => option.startsWith('--port=');
const options = process.argv.slice(2);
const port = options.find(isPortOption)?.slice('--port='.length) ?? '8100';

/** Starts the app, which reloads after each change, and a sandbox, which restarts after changes to its own code. */
const commands = [
  [
    'node',
    '--watch',
    'sandbox/main.ts',
    ...options.filter((option) => !isPortOption(option)),
    // The port that `dev-proxy.json` forwards requests to.
    '--port=8099',
    `--shown-at=http://localhost:${port}`,
  ],
  ['ng', 'serve', `--port=${port}`],
];
for (const [command, ...args] of commands) {
  spawn(command, args, { stdio: 'inherit', shell: process.platform === 'win32' }).on('exit', () =>
    process.exit(),
  );
}
