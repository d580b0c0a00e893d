import type { KeyValueStore } from '../storage/keyValue.ts';
import type { Run } from './run.ts';

/** One key-value store of a simulated phone. */
export class KeyValueStorage {
  readonly values = new Map<string, string>();
}

export class SimulatedKeyValueStore implements KeyValueStore {
  constructor(
    private readonly storage: KeyValueStorage,
    private readonly run: Run,
  ) {}

  get(key: string): string | undefined {
    return this.storage.values.get(key);
  }

  set(key: string, value: string): void {
    // A killed run may still finish its current work, but must not change anything.
    if (!this.run.killed) this.storage.values.set(key, value);
  }

  remove(key: string): void {
    if (!this.run.killed) this.storage.values.delete(key);
  }

  keys(): readonly string[] {
    return [...this.storage.values.keys()];
  }

  clear(): void {
    if (!this.run.killed) this.storage.values.clear();
  }
}
