import { DatabaseFiles } from './files.ts';
import { type Database, DatabaseError, type DatabaseOptions, type Databases } from './index.ts';
import { DatabaseThread } from './thread.ts';

interface WorkerStart {
  readonly thread: DatabaseThread;
  readonly end: AbortController;
}

interface Session {
  readonly files: DatabaseFiles;
  readonly end: AbortController;
}

const lockName = 'databases';
/** Milliseconds to wait for another tab's worker to end after its lock was released or stolen. */
const lockReleaseTimeout = 10_000;
/** Milliseconds between checks whether other tabs use the databases. */
const checkInterval = 4000;

/**
 * Resolves when this tab owns the databases. Aborting `end` releases them. If another tab takes them over, this
 * function aborts `end`.
 */
function holdLock(steal: boolean, end: AbortController): Promise<void> {
  return new Promise((resolve, reject) => {
    if (!isSecureContext) throw new DatabaseError('unsupported', 'Databases need a page that was loaded over HTTPS');
    let isHeld = false;
    navigator.locks
      .request(lockName, steal ? { steal } : { ifAvailable: true }, (lock) => {
        if (!lock) throw new DatabaseError('in-use', 'Another tab holds the databases');
        // The worker may have failed in the meantime. Nothing would release the lock then.
        end.signal.throwIfAborted();
        isHeld = true;
        resolve();
        return new Promise<void>((release) => {
          end.signal.addEventListener('abort', () => release());
        });
      })
      .catch((error: unknown) => {
        if (isHeld) end.abort(new DatabaseError('taken-over', 'Another tab took the databases'));
        else reject(error);
      });
  });
}

function startWorker(): WorkerStart {
  const end = new AbortController();
  return { end, thread: new DatabaseThread(end) };
}

async function openFiles({ end, thread: firstThread }: WorkerStart): Promise<DatabaseThread> {
  const deadline = performance.now() + lockReleaseTimeout;
  for (let thread = firstThread; ; thread = new DatabaseThread(end)) {
    end.signal.throwIfAborted();
    try {
      await thread.openFiles();
      return thread;
    } catch (error) {
      thread.terminate();
      // Each attempt needs a new worker, since the library keeps files open after it fails to open all of them.
      if (!(error instanceof DatabaseError && error.code === 'in-use') || performance.now() > deadline) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}

/**
 * Encrypted SQLite in a worker, stored in this origin's private files. Only one tab at a time can use the databases.
 */
export class BrowserDatabases implements Databases {
  readonly #listeners = new Set<() => void>();
  #session: Promise<Session> | undefined;
  #prepared: WorkerStart | undefined;

  prepare(): void {
    if (this.#session || this.#prepared) return;
    this.#prepared = startWorker();
    // Forgets a worker that fails to load.
    this.#prepared.end.signal.addEventListener('abort', () => {
      this.#prepared = undefined;
    });
  }

  async open(options: DatabaseOptions): Promise<Database> {
    return (await this.#getSession()).files.open(options);
  }

  async remove(options: Pick<DatabaseOptions, 'name' | 'location'>): Promise<void> {
    await (await this.#getSession()).files.remove(options);
  }

  async takeOver(): Promise<void> {
    // This tab may already be opening the databases. If that fails, the next line takes them.
    await this.#session?.catch(() => {});
    await this.#getSession({ steal: true });
  }

  followOtherTabs(listener: (useThem: boolean) => void, signal: AbortSignal): void {
    let wasHeld = true;
    let lastReport = true;
    const check = async () => {
      const isHeld = ((await navigator.locks.query()).held ?? []).some(({ name }) => name === lockName);
      // Reloading a tab also releases the lock, but only for a moment.
      const isCertain = isHeld === wasHeld;
      wasHeld = isHeld;
      if (!isCertain || isHeld === lastReport || signal.aborted) return;
      lastReport = isHeld;
      listener(isHeld);
    };
    const timer = setInterval(() => void check(), checkInterval);
    signal.addEventListener('abort', () => clearInterval(timer));
  }

  onTakenOver(listener: () => void): () => void {
    // Wrapped, so that a listener that was added twice is called twice.
    const ownListener = () => listener();
    this.#listeners.add(ownListener);
    return () => this.#listeners.delete(ownListener);
  }

  /** Closes all open databases, and lets other tabs use them. Closing the tab does the same. */
  async release(): Promise<void> {
    const session = await this.#session?.catch(() => undefined);
    session?.end.abort(new DatabaseError('closed', 'The databases are closed'));
  }

  #getSession({ steal = false } = {}): Promise<Session> {
    this.#session ??= this.#start(steal);
    return this.#session;
  }

  #start(steal: boolean): Promise<Session> {
    const start = this.#prepared ?? startWorker();
    this.#prepared = undefined;
    const { end } = start;
    const { signal } = end;
    signal.addEventListener('abort', () => {
      this.#session = undefined;
      const { reason } = signal;
      if (!(reason instanceof DatabaseError && reason.code === 'taken-over')) return;
      for (const listener of this.#listeners) listener();
    });
    const open = async () => {
      await holdLock(steal, end);
      const thread = await openFiles(start);
      // Keeps the browser from deleting the databases when the device runs out of space.
      void navigator.storage.persist();
      return { files: new DatabaseFiles(thread), end };
    };
    const session = open();
    session.catch((error: unknown) => end.abort(error));
    return session;
  }
}
