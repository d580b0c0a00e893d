/** A message from a script to the user. */
export class ScriptMessage {
  /**
   * These four aren't constructor parameters and stay undefined until set. `ScriptOutcomeBuilder`
   * fills in only the event name.
   */
  eventName: string | undefined;
  resource: string | undefined;
  attribute: string | undefined;
  messageId: string | undefined;

  constructor(
    /** Such as "MESSAGE_TYPE_ERROR". */
    public type: string,
    /** Key of a text of the app. Empty if `message` is the text itself. */
    public resourceBundleKey: string,
    public message: string,
  ) {}

  getType(): string {
    return this.type;
  }

  setType(type: string): void {
    this.type = type;
  }

  getResourceBundleKey(): string {
    return this.resourceBundleKey;
  }

  setResourceBundleKey(key: string): void {
    this.resourceBundleKey = key;
  }

  getMessage(): string {
    return this.message;
  }

  setMessage(message: string): void {
    this.message = message;
  }

  getEventName(): string | undefined {
    return this.eventName;
  }

  setEventName(eventName: string): void {
    this.eventName = eventName;
  }

  getResource(): string | undefined {
    return this.resource;
  }

  setResource(resource: string): void {
    this.resource = resource;
  }

  getAttribute(): string | undefined {
    return this.attribute;
  }

  /**
   * Unlike the other setters, this one accepts undefined, so a message can be detached from its
   * field again.
   */
  setAttribute(attribute: string | undefined): void {
    this.attribute = attribute;
  }

  getMessageId(): string | undefined {
    return this.messageId;
  }

  setMessageId(messageId: string): void {
    this.messageId = messageId;
  }
}

/** The result of a script. */
export class ScriptOutcome {
  /**
   * Filled by `ScriptOutcomeBuilder` in the order of its calls. An object reported twice is listed
   * twice.
   */
  readonly modifiedObjects: unknown[] = [];
  /**
   * Reporting a name again replaces its earlier value.
   */
  readonly modifiedProperties = new Map<string, unknown>();
  readonly messages: ScriptMessage[] = [];
  /**
   * Undefined unless the script reports an error or sets a qualifier. The last call wins.
   */
  resultAction: string | undefined;

  /**
   * This and the next two getters return the live collections, not copies. Only their types are
   * read-only, and later calls to the builder still show up in them.
   */
  getModifiedObject(): readonly unknown[] {
    return this.modifiedObjects;
  }

  getModifiedPropertyMap(): ReadonlyMap<string, unknown> {
    return this.modifiedProperties;
  }

  getOutcomeMessages(): readonly ScriptMessage[] {
    return this.messages;
  }

  getResultAction(): string | undefined {
    return this.resultAction;
  }
}
