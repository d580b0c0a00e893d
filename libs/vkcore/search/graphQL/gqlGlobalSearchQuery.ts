/*
 * Writes a keyword search as one query whose nodes are the given types, with a limit of 50 unless
 * another is set.
 */
import type { GQLNode } from './gqlNode.ts';
import { toLiteral } from './syntax.ts';

/** A keyword search in records of several types. */
export class GQLGlobalSearchQuery {
  #limit = 50;
  #entities: readonly GQLNode[] = [];

  constructor(private readonly keywords: string) {}

  setLimit(limit: number): void {
    this.#limit = limit;
  }

  addEntity(entity: GQLNode): void {
    // Makes a new array, because setEntities keeps the caller's array and push would change it.
    this.#entities = [...this.#entities, entity];
  }

  setEntities(entities: readonly GQLNode[]): void {
    this.#entities = entities;
  }

  toString(): string {
    const args = `keywords:${toLiteral(this.keywords)},limit:${toLiteral(this.#limit)}`;
    return `query{Global(${args}){nodes{${this.#entities.join(',')}}}}`;
  }
}
