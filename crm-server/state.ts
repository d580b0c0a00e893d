import { Records } from './records.ts';
import type { JsonObject } from './route.ts';

export interface User {
  readonly name: string;
  readonly password: string;
}

export interface ResourceSeed {
  /** The attribute that holds a record's key. */
  readonly key: string;
  readonly records: readonly JsonObject[];
}

/** All that a server knows when it starts. */
export interface Seed {
  readonly users: readonly User[];
  /** By the name that stands in the records' addresses. */
  readonly resources: Readonly<Record<string, ResourceSeed>>;
}

/** What one running server knows. It shares nothing with its seed, nor with other servers. */
export class State {
  readonly users: ReadonlyMap<string, User>;
  readonly resources: ReadonlyMap<string, Records>;

  constructor(seed: Seed) {
    const { users, resources } = structuredClone(seed);
    this.users = new Map(users.map((user) => [user.name, user]));
    this.resources = new Map(
      Object.entries(resources).map(([name, { key, records }]) => [name, new Records(key, records)]),
    );
  }
}
