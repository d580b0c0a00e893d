import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { expect, onTestFinished, test } from 'vitest';

const startMessage = /^Corvane Sales on (\S+), sign in as \S+ with \S+$/;

test.for([
  // A terminal signals all processes of the command, a service manager only the first one.
  { signal: 'SIGINT', toAll: true },
  { signal: 'SIGTERM', toAll: false },
] as const)(
  '`npm start` serves the app, and leaves no process behind after $signal',
  { timeout: 240_000 },
  async (shutdown) => {
    const npm = spawn('npm', ['start'], {
      cwd: resolve(import.meta.dirname, '..'),
      env: { ...process.env, PORT: '18080' },
      stdio: ['ignore', 'pipe', 'ignore'],
      detached: true,
    });
    await once(npm, 'spawn');
    const pid = Number(npm.pid);
    // Resolves when all of npm's processes have ended, since each of them holds the output open.
    const closed = once(npm, 'close');
    onTestFinished(() => {
      if (!npm.stdout.closed) process.kill(-pid, 'SIGKILL');
    });

    const pages: string[] = [];
    for await (const line of createInterface(npm.stdout)) {
      const address = startMessage.exec(line)?.[1];
      if (!address) continue;
      pages.push(await (await fetch(address)).text());
      process.kill(shutdown.toAll ? -pid : pid, shutdown.signal);
    }
    await closed;
    expect(pages).toEqual([expect.stringContaining('<title>Corvane Sales</title>')]);
  },
);
