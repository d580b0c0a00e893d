/** The records that a screen shows, and the context in which it was opened. */
export interface RouterState {
  readonly objectName: string;
  readonly query: { readonly name: readonly string[]; readonly params: Readonly<Record<string, unknown>> };
  readonly context: RouterStateContext | undefined;
}

export class RouterStateContext {
  readonly params: Record<string, unknown> = {};
  actions: unknown;
  parentContext: RouterStateContext | undefined;

  setActions(actions: unknown): this {
    this.actions = actions;
    return this;
  }

  addParam(name: string, value: unknown): this {
    this.params[name] = value;
    return this;
  }

  setParentContext(context: RouterStateContext): this {
    this.parentContext = context;
    return this;
  }
}

export class RouterStateBuilder {
  #queryNames: readonly string[] = [];
  readonly #params: Record<string, unknown> = {};
  #context: RouterStateContext | undefined;

  constructor(private readonly objectName: string) {}

  /**
   * Replaces the names of an earlier call, whereas `addQueryParam` adds to what is there and
   * overwrites only a parameter of the same name.
   */
  setStateQuery(names: readonly string[]): this {
    this.#queryNames = names;
    return this;
  }

  addQueryParam(name: string, value: unknown): this {
    this.#params[name] = value;
    return this;
  }

  setContext(context: RouterStateContext): this {
    this.#context = context;
    return this;
  }

  /**
   * Can be called before any setter: the names are then an empty list, the parameters an empty
   * object and the context undefined. The parameters are the builder's own object, not a copy, so
   * a parameter added later also appears in states that were returned earlier. A later
   * `setStateQuery` or `setContext` doesn't affect them.
   */
  getRouterState(): RouterState {
    return {
      objectName: this.objectName,
      query: { name: this.#queryNames, params: this.#params },
      context: this.#context,
    };
  }
}
