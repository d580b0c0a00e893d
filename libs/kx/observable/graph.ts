/**
 * Who reads whom. A write marks everything that rests on it, and then runs the watchers among that. What lies in between
 * is computed when it is read, so each value is computed once a change, and nobody sees half of one.
 */

/** A reader's read of a source. It stands in the lists of both, and so leaves either at once. */
interface Link {
  readonly source: Source;
  readonly reader: Reader;
  nextSource: Link | undefined;
  previousReader: Link | undefined;
  nextReader: Link | undefined;
}

/**
 * How far a reader is behind. While it is `suspect`, something further down has changed, which may have left what it reads
 * as it was. Higher ones replace lower ones.
 */
const fresh = 0;
const running = 1;
const suspect = 2;
const stale = 3;
const ended = 4;
type State = typeof fresh | typeof running | typeof suspect | typeof stale | typeof ended;

/** Rounds after which a reader that keeps changing what it reads is taken to never end. */
const mostRounds = 100;

let activeReader: Reader | undefined;
let activeRun = 0;
let runs = 0;
let changes = 0;

let watchers = 0;
let queue: Watcher[] = [];
let queueStart = 0;
let queueIsSorted = true;
/** Open batches. A value that is being computed counts as one. */
let holds = 0;
let isHeldBack = false;

/** Where failures of watchers go, since the code that wrote a value can do nothing about them. */
export const failures = {
  report(error: unknown): void {
    queueMicrotask(() => {
      throw error;
    });
  },
};

/** Rises with every change anywhere. While it stands still, nothing has to be computed again. */
export function changeCount(): number {
  return changes;
}

/** Something to read, which tells its readers when it changes. */
export abstract class Source {
  #firstReader: Link | undefined;
  #lastReader: Link | undefined;
  /** The run that read this last: it needs no second link. */
  #lastRun = 0;

  /** Brings the value up to date. */
  refresh(): void {}

  /** Called when the last reader has gone. */
  protected onAbandoned(): void {}

  /** Whether anybody is told of changes. */
  get isFollowed(): boolean {
    return this.#firstReader !== undefined;
  }

  /** Lets the reader that runs now, if any, know of later changes. */
  protected track(): void {
    if (activeReader && this.#lastRun !== activeRun) {
      this.#lastRun = activeRun;
      activeReader.link(this);
    }
  }

  /** For a change that readers are told of later. */
  protected count(): void {
    changes++;
  }

  /** Makes a change known, at once unless a batch is open. */
  protected notify(): void {
    changes++;
    if (!this.#firstReader) return;
    this.markReaders(stale);
    if (holds > 0) isHeldBack = true;
    else runWatchers();
  }

  protected suspectReaders(): void {
    this.markReaders(suspect);
  }

  /** Tells the readers that suspected a change that there is one. */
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

/** Something that runs again when a source has changed that it read in its last run. */
export abstract class Reader {
  #state: State = stale;
  #firstLink: Link | undefined;
  /** The last link that the current or last run needed. */
  #lastLink: Link | undefined;

  protected abstract run(): void;

  /** Called when something may have changed since the last run. */
  protected abstract onMarked(): void;

  protected get readsNothing(): boolean {
    return this.#firstLink === undefined;
  }

  /** Takes up reading again after its end. */
  begin(): void {
    if (this.#state === ended) this.#state = stale;
  }

  /** Forgets all sources, and neither runs nor reads any more. */
  end(): void {
    this.#state = ended;
    this.#lastLink = undefined;
    this.#dropUnread();
  }

  /** Runs until what was read stands still, if anything has changed at all. */
  update(): void {
    for (let round = 0; this.isStale(); round++) {
      if (round === mostRounds) {
        this.#state = fresh;
        throw new Error('A computation keeps changing what it reads');
      }
      this.#runOnce();
    }
  }

  /** Whether anything that was read has changed; to know, values in between are computed. */
  isStale(): boolean {
    while (this.#state === suspect) {
      const before = changes;
      for (let link = this.#firstLink; link && this.#state === suspect; link = link.nextSource) link.source.refresh();
      if (this.#state === suspect && changes === before) this.#state = fresh;
    }
    return this.#state === stale;
  }

  mark(state: State): void {
    const before = this.#state;
    if (state <= before) return;
    this.#state = state;
    if (before === fresh) this.onMarked();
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

  /** Lets the rest of a run read without being told of later changes. */
  protected endReading(): void {
    activeReader = undefined;
  }

  #runOnce(): void {
    const outerReader = activeReader;
    const outerRun = activeRun;
    activeReader = this;
    activeRun = ++runs;
    this.#lastLink = undefined;
    this.#state = running;
    try {
      this.run();
    } finally {
      activeReader = outerReader;
      activeRun = outerRun;
      if (this.#state === running) this.#state = fresh;
      this.#dropUnread();
    }
  }

  /** Ends the links behind the last one that was needed. */
  #dropUnread(): void {
    let link = this.#lastLink ? this.#lastLink.nextSource : this.#firstLink;
    if (!link) return;
    if (this.#lastLink) this.#lastLink.nextSource = undefined;
    else this.#firstLink = undefined;
    for (; link; link = link.nextSource) link.source.removeReader(link);
  }
}

/** Code that runs again, at once, whenever something that it read has changed. */
export abstract class Watcher extends Reader {
  /** Watchers run in the order of their making: an outer one may end those inside it before these see a change. */
  readonly order = ++watchers;

  /** The first run, whose failure is the caller's. Returns false when it read nothing, and so will never run again. */
  start(): boolean {
    try {
      this.update();
    } catch (error) {
      this.dispose();
      throw error;
    }
    return !this.readsNothing;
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
  isHeldBack = false;
  for (let watcher = takeFromQueue(); watcher; watcher = takeFromQueue()) {
    try {
      if (isDue(watcher)) watcher.update();
    } catch (error) {
      failures.report(error);
    }
  }
}

/** What values write while they are computed for this question waits for its turn in the loop that asks. */
function isDue(watcher: Watcher): boolean {
  holds++;
  try {
    return watcher.isStale();
  } finally {
    holds--;
    isHeldBack = false;
  }
}

/** Lets others know of all changes at the end, in one go. */
export function batch<Result>(work: () => Result): Result {
  holds++;
  try {
    return work();
  } finally {
    if (--holds === 0 && isHeldBack) runWatchers();
  }
}

/** Reads without being told of later changes. */
export function untracked<Result>(work: () => Result): Result {
  const outer = activeReader;
  activeReader = undefined;
  try {
    return work();
  } finally {
    activeReader = outer;
  }
}
