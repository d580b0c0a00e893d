/** An action that users can start from the search field. */
export class AppActionDefinition {
  readonly actionIcon: string;
  readonly isAction = true;

  constructor(
    readonly actionId: string,
    readonly actionName: string,
  ) {
    // The id also serves as the name of the icon.
    this.actionIcon = actionId;
  }

  getActionId(): string {
    return this.actionId;
  }

  getActionName(): string {
    return this.actionName;
  }

  getActionIcon(): string {
    return this.actionIcon;
  }
}

/**
 * An ordered list of actions. Searches return new collections and leave this one unchanged, but
 * the definitions themselves are shared.
 */
export class AppActionCollection {
  #actions: AppActionDefinition[];

  constructor(actions: readonly AppActionDefinition[] = []) {
    // Copied, so that `addAppAction` doesn't change the caller's array.
    this.#actions = [...actions];
  }

  getAppActions(): readonly AppActionDefinition[] {
    // This is the list itself, not a copy, so actions that are added later appear in it too.
    return this.#actions;
  }

  setAppActions(actions: readonly AppActionDefinition[]): void {
    this.#actions = [...actions];
  }

  getActionCount(): number {
    return this.#actions.length;
  }

  addAppAction(action: AppActionDefinition): void {
    this.#actions.push(action);
  }

  /** Finds actions whose id or name contains the text, ignoring case. An empty text finds none. */
  search(text: string): AppActionCollection {
    const lowerCaseText = text.toLowerCase();
    const matches = (value: string) => value.toLowerCase().includes(lowerCaseText);
    const found = this.#actions.filter(({ actionId, actionName }) => matches(actionId) || matches(actionName));
    // Every string includes the empty text, so without this check it would find all actions.
    return new AppActionCollection(lowerCaseText ? found : []);
  }

  /**
   * The result has the order of this collection, not that of `ids`. Unknown ids are ignored.
   */
  getActionsByActionId(ids: readonly string[]): AppActionCollection {
    return new AppActionCollection(this.#actions.filter(({ actionId }) => ids.includes(actionId)));
  }

  getMapOfCollection(): ReadonlyMap<string, AppActionDefinition> {
    // If two actions have the same id, the later one replaces the earlier, so the map can be
    // smaller than `getActionCount`.
    return new Map(this.#actions.map((action) => [action.actionId, action]));
  }
}
