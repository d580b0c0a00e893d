import { GQLQueryParam } from './gqlQueryParam.ts';
import { toLiteral, toName } from './syntax.ts';

/**
 * Records of one type in a query, written without spaces: `alias:Type(limit:5,Name:"A",sort:{Name:asc}){nodes{Name}}`.
 * The response contains them under the alias, or under the type's name if there is no alias.
 */
export class GQLNode {
  readonly #arguments = new Map<string, unknown>();
  readonly #params: GQLQueryParam[] = [];
  readonly #fields = new Set<string>();
  readonly #nodes: GQLNode[] = [];
  #sort: string | undefined;

  constructor(
    private readonly typeName: string,
    private readonly alias?: string,
  ) {}

  getTypeName(): string {
    return this.typeName;
  }

  addArgument(name: string, value: unknown): void {
    this.#arguments.set(name, value);
  }

  addFields(names: readonly string[]): void {
    for (const name of names) this.#fields.add(name);
  }

  addNode(node: GQLNode): void {
    this.#nodes.push(node);
  }

  addQueryParam(attribute: string, operator: string | undefined, value: unknown, value2?: unknown): void {
    this.#params.push(new GQLQueryParam(attribute, operator, value, value2));
  }

  /** Replaces an earlier sort order. */
  addSort(attribute: string, direction: 'asc' | 'desc'): void {
    this.#sort = `sort:{${toName(attribute)}:${direction}}`;
  }

  toString(): string {
    const plainArguments = [...this.#arguments].map(([name, value]) => `${toName(name)}:${toLiteral(value)}`);
    const args = [...plainArguments, ...this.#params, ...(this.#sort ? [this.#sort] : [])].join(',');
    const selection = [...[...this.#fields].map(toName), ...this.#nodes].join(',');
    const alias = this.alias ? `${toName(this.alias)}:` : '';
    return `${alias}${toName(this.typeName)}${args && `(${args})`}{nodes{${selection}}}`;
  }
}
