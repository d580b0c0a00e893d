/*
 * Holds the server's description of an action together with the endpoint at which to call it. The
 * description is read-only, while the endpoint can be replaced. A caller that needs another
 * endpoint therefore clones the action first, and changes the clone.
 */
import type { ActionJson } from './definitionJson.ts';

/** An action that the server offers for a collection or a record. */
export class Action {
  readonly name: string;
  readonly method: string | undefined;
  readonly requestType: readonly string[] | undefined;
  readonly responseType: readonly string[] | undefined;
  readonly resultType: string | undefined;
  readonly parameters: readonly unknown[] | undefined;
  readonly header: string | undefined;

  constructor(
    json: ActionJson,
    readonly isItemLevelAction: boolean,
    public endpoint: string,
  ) {
    this.name = json.name;
    this.method = json.method;
    this.requestType = json.requestType;
    this.responseType = json.responseType;
    this.resultType = json.resultType;
    this.parameters = json.parameters;
    this.header = json.header;
  }

  getName(): string {
    return this.name;
  }

  getMethod(): string | undefined {
    return this.method;
  }

  getRequestType(): readonly string[] | undefined {
    return this.requestType;
  }

  getResponseType(): readonly string[] | undefined {
    return this.responseType;
  }

  /** Formatted for an "Accept" header. */
  getResponseContentType(): string | undefined {
    // For example, "application/json" and "text/plain" become "application/json,text/plain".
    // Undefined if the action names no response types.
    return this.responseType?.join(',');
  }

  getResultType(): string | undefined {
    return this.resultType;
  }

  getParameters(): readonly unknown[] | undefined {
    return this.parameters;
  }

  getIsItemLevelAction(): boolean {
    return this.isItemLevelAction;
  }

  getHeader(): string | undefined {
    return this.header;
  }

  getEndpoint(): string {
    return this.endpoint;
  }

  /** Call this only on a clone, since the type's own action is shared. */
  setEndpoint(endpoint: string): void {
    this.endpoint = endpoint;
  }

  clone(): Action {
    // Copies by way of JSON, so that the clone shares no lists with this action. This works
    // because the fields have the same names as in `ActionJson`; a field that's undefined is left
    // out and is undefined again in the clone.
    const json = JSON.parse(JSON.stringify(this)) as ActionJson;
    return new Action(json, this.isItemLevelAction, this.endpoint);
  }
}
