/*
 * Queues log entries and prints them to the console. The text is formatted when a value is logged,
 * not when it is printed, so its time stays right however long it waits.
 */
import { VKCoreError } from '../errors/vkCoreError.ts';
import { Runtime } from '../runtime/runtime.ts';
import { LevelledLogWriter } from './levelledLogWriter.ts';
import { formatEntry } from './logEntry.ts';
import type { LogLevel } from './logLevel.ts';
import { LogQueue } from './logQueue.ts';
import { printer } from './print.ts';

/**
 * Errors are printed as an object and then as a stack, which a `VKCoreError` supplies through its
 * own method.
 */
function print(item: string | Error): void {
  printer.log(item);
  if (item instanceof Error) printer.error(item instanceof VKCoreError ? item.getStackTrace() : item.stack);
}

/** Prints the log to the web view's console. */
export class ConsoleLogWriter extends LevelledLogWriter {
  readonly target = 'console';
  readonly #queue: LogQueue<string | Error>;

  constructor(runtime: Runtime) {
    super();
    this.#queue = new LogQueue(1000, (items) => items.forEach(print), runtime);
  }

  static getInstance(): ConsoleLogWriter {
    return Runtime.current.get(ConsoleLogWriter);
  }

  protected queue(level: LogLevel, values: readonly unknown[]): void {
    const time = new Date();
    for (const value of values) {
      // An error is queued twice: as itself, so that `print` can show its stack, and then as a
      // formatted line.
      if (value instanceof Error) this.#queue.add(value);
      this.#queue.add(formatEntry(level, value, time));
    }
  }
}
