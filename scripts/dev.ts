import { spawn } from 'node:child_process';

const isPort = (option: string) => option.startsWith('--port=');
const options = process.argv.slice(2);
const port = options.find(isPort)?.slice('--port='.length) ?? '8100';

/** The app, reloaded on every change, in front of a sandbox that restarts on its own changes. */
const commands = [
  [
    'node',
    '--watch',
    'sandbox/main.ts',
    ...options.filter((option) => !isPort(option)),
    // As in dev-proxy.json.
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
