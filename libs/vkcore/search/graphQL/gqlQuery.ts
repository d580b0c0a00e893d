/*
 * Collects nodes and writes them as one named query, in the order they were added; without nodes,
 * the text for X is query X{}.
 */
import type { GQLNode } from './gqlNode.ts';
import { toName } from './syntax.ts';

/** A complete GraphQL query. */
export class GQLQuery {
  readonly #nodes: GQLNode[] = [];

  constructor(private readonly operationName: string) {}

  getOperationName(): string {
    return this.operationName;
  }

  addNode(node: GQLNode): void {
    this.#nodes.push(node);
  }

  getNodes(): readonly GQLNode[] {
    return this.#nodes;
  }

  toString(): string {
    return `query ${toName(this.operationName)}{${this.#nodes.join(',')}}`;
  }
}
