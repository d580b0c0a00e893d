/**
 * Tracks which readers depend on which sources. A write marks all readers that depend on the value directly or
 * indirectly, and then runs the watchers among them. Computed values are only updated when they're read. This way, each
 * value is computed once for each change, and no watcher sees a partial change.
 */

/**
 * Connects a reader with a source that it has read. Each link is in two linked lists: the reader's and the source's.
 */
interface Link {
  readonly source: Source;
  readonly reader: Reader;
  nextSource: Link | undefined;
  previousReader: Link | undefined;
  nextReader: Link | undefined;
}

/**
 * States of a reader. Higher ones replace lower ones. `suspect` means that an indirect source has changed, but the
 * values that the reader has read may still be the same.
 */
const fresh = 0;
const running = 1;
const suspect = 2;
const stale = 3;
const ended = 4;
type State = typeof fresh | typeof running | typeof suspect | typeof stale | typeof ended;

/** Maximum number of runs in a row. It stops readers that keep changing their own sources. */
const maxRounds = 100;

let activeReader: Reader | undefined;
let activeRun = 0;
let runCount = 0;
let totalChanges = 0;

let watcherCount = 0;
let queue: Watcher[] = [];
let queueStart = 0;
let queueIsSorted = true;
/** Number of open batches. A value that is being computed counts as one. */
let openBatches = 0;
let hasPendingWatchers = false;

/** Receives the errors of watchers, because the code that wrote a value can't handle them. */
export const failures = {
  report(error: unknown): void {
    queueMicrotask(() => {
      throw error;
    });
  },
};

/** Increases with every change of any source. If it's still the same, no value has to be computed again. */
export function changeCount(): number {
  return totalChanges;
}

/** Base class of values that notify their readers of changes. */
export abstract class Source {
  #firstReader: Link | undefined;
  #lastReader: Link | undefined;
  /** Last run that read this source. A run needs only one link to it. */
  #lastRun = 0;

  /** Brings the value up to date. */
  refresh(): void {}

  /** Called when the last reader is removed. */
  protected onAbandoned(): void {}

  /** Whether there are readers, which are notified of changes. */
  get isFollowed(): boolean {
    return this.#firstReader !== undefined;
  }

  /** Links the current reader to this source, if there is one, so that it's notified of later changes. */
  protected track(): void {
    if (activeReader && this.#lastRun !== activeRun) {
      this.#lastRun = activeRun;
      activeReader.link(this);
    }
  }

  /** Counts a change about which readers are notified later. */
  protected countChange(): void {
    totalChanges++;
  }

  /** Notifies the readers of a change, immediately or at the end of the current batch. */
  protected notify(): void {
    totalChanges++;
    if (!this.#firstReader) return;
    this.markReaders(stale);
    if (openBatches > 0) hasPendingWatchers = true;
    else runWatchers();
  }

  protected suspectReaders(): void {
    this.markReaders(suspect);
  }

  /** Confirms to readers in the state `suspect` that the value has changed. */
  protected confirmChange(): void {
    for (let link = this.#firstReader; link; link = link.nextReader) link.reader.confirm();
  }

  private markReaders(state: State): void {
    for (let link = this.#firstReader; link; link = link.nextReader) link.reader.mark(state);
  }

  addReader(link: Link): void {
    link.previousReader = this.#lastReader;
    if (this.#lastReader) this.#lastReader.nextReader = link;
    else this.#firstReader = link;
    this.#lastReader = link;
  }

  removeReader(link: Link): void {
    if (link.previousReader) link.previousReader.nextReader = link.nextReader;
    else this.#firstReader = link.nextReader;
    if (link.nextReader) link.nextReader.previousReader = link.previousReader;
    else this.#lastReader = link.previousReader;
    if (!this.#firstReader) this.onAbandoned();
  }
}

/** Base class of code that runs again when a source that it read in its last run has changed. */
export abstract class Reader {
  #state: State = stale;
  #firstLink: Link | undefined;
  /** Last link that the current or previous run has used. */
  #lastLink: Link | undefined;

  protected abstract run(): void;

  /** Called when a source may have changed since the last run. */
  protected abstract onMarked(): void;

  protected get hasNoSources(): boolean {
    return this.#firstLink === undefined;
  }

  /** Allows the reader to run again after `end`. */
  begin(): void {
    if (this.#state === ended) this.#state = stale;
  }

  /** Removes the links to all sources. The reader no longer runs or adds links. */
  end(): void {
    this.#state = ended;
    this.#lastLink = undefined;
    this.#removeUnusedLinks();
  }

  /** Runs if a source has changed, and repeats this until the sources no longer change. */
  update(): void {
    for (let round = 0; this.isStale(); round++) {
      if (round === maxRounds) {
        this.#state = fresh;
        throw new Error('A computation keeps changing what it reads');
      }
      this.#runOnce();
    }
  }

  /** Whether a source has changed. To find out, computed sources may have to be updated first. */
  isStale(): boolean {
    while (this.#state === suspect) {
      const previousChanges = totalChanges;
      for (let link = this.#firstLink; link && this.#state === suspect; link = link.nextSource) link.source.refresh();
      if (this.#state === suspect && totalChanges === previousChanges) this.#state = fresh;
    }
    return this.#state === stale;
  }

  mark(state: State): void {
    const previousState = this.#state;
    if (state <= previousState) return;
    this.#state = state;
    if (previousState === fresh) this.onMarked();
  }

  confirm(): void {
    if (this.#state === suspect) this.#state = stale;
  }

  link(source: Source): void {
    if (this.#state === ended) return;
    const next = this.#lastLink ? this.#lastLink.nextSource : this.#firstLink;
    if (next?.source === source) {
      this.#lastLink = next;
      return;
    }
    const link: Link = { source, reader: this, nextSource: next, previousReader: undefined, nextReader: undefined };
    if (this.#lastLink) this.#lastLink.nextSource = link;
    else this.#firstLink = link;
    this.#lastLink = link;
    source.addReader(link);
  }

  /** Stops tracking for the rest of the run, so that the reader doesn't follow sources that it reads from now on. */
  protected endReading(): void {
    activeReader = undefined;
  }

  #runOnce(): void {
    const outerReader = activeReader;
    const outerRun = activeRun;
    activeReader = this;
    activeRun = ++runCount;
    this.#lastLink = undefined;
    this.#state = running;
    try {
      this.run();
    } finally {
      activeReader = outerReader;
      activeRun = outerRun;
      if (this.#state === running) this.#state = fresh;
      this.#removeUnusedLinks();
    }
  }

  /** Removes the links after the last one that was used. */
  #removeUnusedLinks(): void {
    let link = this.#lastLink ? this.#lastLink.nextSource : this.#firstLink;
    if (!link) return;
    if (this.#lastLink) this.#lastLink.nextSource = undefined;
    else this.#firstLink = undefined;
    for (; link; link = link.nextSource) link.source.removeReader(link);
  }
}

/** Base class of code that runs again immediately when a source that it has read changes. */
export abstract class Watcher extends Reader {
  /**
   * Watchers run in the order of their creation, so that an outer watcher can end inner ones before they see a change.
   */
  readonly order = ++watcherCount;

  /**
   * Runs for the first time, and throws errors to the caller. Returns false if it has read nothing, and so will never
   * run again.
   */
  start(): boolean {
    try {
      this.update();
    } catch (error) {
      this.dispose();
      throw error;
    }
    return !this.hasNoSources;
  }

  dispose(): void {
    this.end();
  }

  protected override onMarked(): void {
    const last = queue.at(-1);
    if (last && last.order > this.order) queueIsSorted = false;
    queue.push(this);
  }
}

function takeFromQueue(): Watcher | undefined {
  if (!queueIsSorted) {
    queue = queue.slice(queueStart).sort((one, other) => one.order - other.order);
    queueStart = 0;
    queueIsSorted = true;
  }
  const watcher = queue[queueStart++];
  if (!watcher) {
    queue.length = 0;
    queueStart = 0;
  }
  return watcher;
}

function runWatchers(): void {
  hasPendingWatchers = false;
  for (let watcher = takeFromQueue(); watcher; watcher = takeFromQueue()) {
    try {
      if (isDue(watcher)) watcher.update();
    } catch (error) {
      failures.report(error);
    }
  }
}

/**
 * Whether the watcher must run. The check may compute values whose code writes other observables. Watchers of those
 * observables aren't run here, but in the loop of `runWatchers`.
 */
function isDue(watcher: Watcher): boolean {
  openBatches++;
  try {
    return watcher.isStale();
  } finally {
    openBatches--;
    hasPendingWatchers = false;
  }
}

/** Notifies watchers only once, after all changes. */
export function batch<Result>(work: () => Result): Result {
  openBatches++;
  try {
    return work();
  } finally {
    if (--openBatches === 0 && hasPendingWatchers) runWatchers();
  }
}

/** Reads sources without following them. */
export function untracked<Result>(work: () => Result): Result {
  const outerReader = activeReader;
  activeReader = undefined;
  try {
    return work();
  } finally {
    activeReader = outerReader;
  }
}
