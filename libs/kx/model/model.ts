/*
 * Keeps the attributes of one record, reports changes to event handlers and exchanges the record
 * with a server. Changes to existing attributes go through one private method, which updates the
 * values, numbers the unsaved changes and triggers the events. Requests share another one, which
 * finds the URL, calls `sync` and decides whether the caller's `success` runs. The numbers connect
 * the two: a request remembers the last number when it is sent, and its response confirms only
 * changes up to that number. Later edits by the user therefore survive a slow response.
 */
import { copyInto, mergeDeep } from '../kernel/collectionUtils.ts';
import { compareValues } from '../kernel/equality.ts';
import { isPlainRecord } from '../kernel/plainRecord.ts';
import { _hasAttrs } from './conditions.ts';
import { Events, EventType } from './events.ts';
import {
  _internalSync,
  type Attributes,
  addMembers,
  type CustomUrl,
  call,
  getUrl,
  type RequestHandle,
  type SyncFunction,
  type SyncOptions,
  type SyncTarget,
  type TokenSource,
  URLError,
} from './persistence.ts';
import { restSync } from './restSync.ts';

export interface SetOptions {
  readonly silent?: boolean | undefined;
  /**
   * If undefined, values are validated by `save` but not by `set`. `false` turns validation off
   * for both.
   */
  readonly validate?: boolean | undefined;
  /** Removes the attributes instead of setting them. */
  readonly unset?: boolean | undefined;
  readonly [option: string]: unknown;
}

export interface RequestOptions extends SetOptions {
  /** Leaves the model unchanged until the server has responded. */
  readonly wait?: boolean | undefined;
  /** Only sends the given attributes. */
  readonly patch?: boolean | undefined;
  /** Creates a record even if the model has an id. */
  readonly forceNew?: boolean | undefined;
  /**
   * Parameters of type `never` let callers pass callbacks that declare their own, more specific
   * parameter types.
   */
  readonly success?: ((target: never, response: unknown, options: never) => unknown) | undefined;
  readonly error?:
    | ((target: never, error: unknown, options: never, handle: never, status: string) => unknown)
    | undefined;
  readonly url?: string | undefined;
}

/** Members of a collection that its models need. */
export interface OwningCollection extends SyncTarget {
  _setPagingReturnValues(response: unknown, options: object, keepsTotal: boolean): unknown;
}

export interface ModelOptions extends SetOptions {
  /** True if the attributes have to be parsed, or a function that parses them. */
  readonly parse?: boolean | ((response: never) => Attributes | null) | undefined;
  readonly ignoreDefaults?: boolean | undefined;
  readonly collection?: OwningCollection | undefined;
  readonly url?: SyncTarget['url'];
  readonly urlRoot?: string | undefined;
  readonly customURL?: CustomUrl | undefined;
}

/** Members that a subclass of `Model` can define. */
export interface ModelMembers {
  readonly idAttribute?: string;
  /**
   * A function is called for each new model, but detached from it, so it can't use `this`.
   */
  readonly defaults?: Attributes | (() => Attributes);
  readonly url?: string | (() => string);
  readonly urlRoot?: string;
  readonly customURL?: CustomUrl;
  readonly oauth?: TokenSource;
  readonly sync?: SyncFunction;
  /**
   * Also receives the attributes given to the constructor, with defaults merged in, if the `parse`
   * option is set. Null counts as no attributes. A response with content that creates a record is
   * parsed twice, first to validate and then to apply it, so parsing should have no side effects.
   */
  parse?(response: never): Attributes | null;
  parseSave?(attributes: Attributes): unknown;
  /** Returns the problem, or undefined if the attributes are valid. */
  validate?(attributes: Attributes, options: SetOptions): unknown;
  /**
   * Runs at the end of the constructor, when attributes, collection and URLs are in place. It
   * receives the attributes as the caller passed them, without defaults or parsing.
   */
  initialize?(attributes: Attributes | undefined, options: ModelOptions): void;
}

export type ModelClass<Instance extends Model = Model> = new (
  attributes?: Attributes,
  options?: ModelOptions,
  properties?: object,
) => Instance;

/**
 * 0, an empty string and false are values. A model with the id 0 is therefore not new.
 */
const hasNoValue = (value: unknown) => value === undefined || value === null;
/**
 * `Object.is` treats NaN as equal to itself, so setting NaN again isn't a change.
 */
const isSame = (one: unknown, other: unknown) => Object.is(one, other) || compareValues(one, other);

/**
 * Reads the arguments of `save`: attributes and options, or names that are each followed by a value, and then options.
 */
function readSaveArguments(first: Attributes | string | null | undefined, more: readonly unknown[]) {
  if (typeof first !== 'string') return { attributes: first, options: more[0] };
  const attributes: Attributes = { [first]: more[0] };
  // For `save('title', 'A', 'done', true, options)`, `more` has 4 entries. The loop reads the pair
  // at 1 and 2 and stops at 3, where the options are. Without options, the length is odd.
  for (let index = 1; index + 1 < more.length; index += 2) attributes[String(more[index])] = more[index + 1];
  // An argument that remains after the last pair of name and value contains the options.
  return { attributes, options: more.length % 2 === 0 ? more.at(-1) : undefined };
}

/** Record that triggers events when it changes, and that can be loaded from and saved to a server. */
export class Model extends Events implements SyncTarget {
  static #count = 0;

  /**
   * `declare` creates no field. An ordinary field would set undefined on each instance, and so
   * hide the members that `extend` puts on the prototype.
   */
  declare idAttribute: string | undefined;
  declare defaults: ModelMembers['defaults'];
  declare url: SyncTarget['url'];
  declare urlRoot: string | undefined;
  declare customURL: CustomUrl | undefined;
  declare oauth: TokenSource | undefined;
  declare dataType: string | undefined;
  declare parse: ((response: never) => Attributes | null) | undefined;
  declare parseSave: ((attributes: unknown) => unknown) | undefined;
  declare validate: ModelMembers['validate'];
  declare initialize: ModelMembers['initialize'];
  declare sync: SyncFunction;

  /**
   * Updated in place by `set`. If a caller modifies a nested object and then sets the same object
   * again, no change is found and no event follows.
   */
  attributes: Attributes = {};
  /** Attributes before the last change. */
  previousAttrs: Attributes = {};
  /** Position in the collection. -1 if the model is in none. */
  index = -1;
  readonly cid = `c${Model.#count++}`;
  validationError: unknown = null;
  #collection: OwningCollection | null = null;
  #changed = new Set<string>();
  /** Attributes with unsaved changes, each with the number of its last change. */
  readonly #unsaved = new Map<string, number>();
  #changeCount = 0;
  #isSetting = false;
  #pendingChangeOptions: SetOptions | undefined;

  /** Creates a subclass with its own members. */
  static extend<Members extends ModelMembers>(
    members: Members & ThisType<Model & Members>,
  ): ModelClass<Model & Members> {
    // A new class for each call, so that the members don't end up on the prototype of `Model`
    // itself.
    const Subclass = class extends Model {};
    addMembers(Subclass.prototype, members);
    return Subclass as unknown as ModelClass<Model & Members>;
  }

  constructor(attributes?: Attributes, options: ModelOptions = {}, properties?: object) {
    super();
    const { defaults } = this;
    const initialAttributes = options.ignoreDefaults
      ? {}
      : copyInto({}, typeof defaults === 'function' ? defaults() : defaults, null, true);
    addMembers(this, properties);
    // Stays on the model, so later responses are parsed by the same function.
    if (typeof options.parse === 'function') this.parse = options.parse;
    // Null and undefined don't replace a default, but are kept for names that have none. With a
    // default title "New", `{ title: undefined, size: null }` gives the title "New" and the size
    // null.
    const definedEntries = Object.entries(attributes ?? {}).filter(
      ([name, value]) => !hasNoValue(value) || !(name in initialAttributes),
    );
    const allAttributes = copyInto(initialAttributes, Object.fromEntries(definedEntries), null, true);
    const parsed = options.parse && attributes ? this.#parseResponse(allAttributes) : allAttributes;
    this.attributes = { ...parsed };
    this.#collection = options.collection ?? null;
    for (const name of ['customURL', 'url', 'urlRoot'] as const) {
      // Undefined is skipped, as an own property without a value would hide the one from the
      // prototype. `clone` relies on this, since it passes all three names.
      if (options[name] !== undefined) Object.assign(this, { [name]: options[name] });
    }
    this.initialize?.(attributes, options);
  }

  #parseResponse(response: unknown): Attributes {
    // Without a parser, a response that isn't a plain record, such as a text, yields no
    // attributes.
    if (!this.parse) return isPlainRecord(response) ? response : {};
    return Reflect.apply(this.parse, this, [response]) ?? {};
  }

  get id(): unknown {
    return this.GetId();
  }

  GetId(): unknown {
    return this.attributes[this.idAttribute ?? 'id'];
  }

  GetCid(): string {
    return this.cid;
  }

  GetCollection(): OwningCollection | null {
    return this.#collection;
  }

  SetCollection(collection: OwningCollection | null): void {
    this.#collection = collection;
  }

  isNew(): boolean {
    return hasNoValue(this.GetId());
  }

  /** Whether the model has this id, or this client id. */
  Match(id: unknown, cid?: unknown): boolean {
    // Missing ids never match, so two new models aren't taken for the same record. The comparison
    // is strict: 7 and "7" are different ids.
    return (!hasNoValue(id) && this.GetId() === id) || (cid !== undefined && this.cid === cid);
  }

  get(name: string): unknown {
    return this.attributes[name];
  }

  has(name: string): boolean {
    return !hasNoValue(this.attributes[name]);
  }

  toJSON(): Attributes {
    return copyInto({}, this.attributes, null, true);
  }

  clone(): Model {
    const OwnClass = this.constructor as ModelClass;
    // The attributes are complete already. With defaults, an attribute that was removed from this
    // model would reappear in the copy.
    const options = { ignoreDefaults: true, url: this.url, urlRoot: this.urlRoot, customURL: this.customURL };
    return new OwnClass(this.toJSON(), options);
  }

  /** Whether the last change included the attribute, or any attribute. A successful save resets this. */
  hasChanged(name?: string): boolean {
    return name === undefined ? this.#changed.size > 0 : this.#changed.has(name);
  }

  get isUnsaved(): boolean {
    return this.#unsaved.size > 0;
  }

  Contains(criteria: Attributes): boolean {
    return _hasAttrs(this, criteria);
  }

  _checkValid(attributes: Attributes, options: SetOptions, isSaving: boolean): boolean {
    if (!this.validate || !(options.validate ?? isSaving)) return true;
    // Validates the state that would result, not only the new values. An attribute that is about
    // to be removed appears as undefined.
    const problem = this.validate({ ...this.attributes, ...attributes }, options);
    this.validationError = problem ?? null;
    if (!problem) return true;
    this.trigger(EventType.INVALID, this, problem, options);
    return false;
  }

  isValid(): boolean {
    return this._checkValid({}, { validate: true }, false);
  }

  /** Returns false if the new values are invalid. */
  set(name: string, value: unknown, options?: SetOptions): this | false;
  set(attributes: Attributes | null, options?: SetOptions): this | false;
  set(first: string | Attributes | null, second?: unknown, third?: SetOptions): this | false {
    const isNamed = typeof first === 'string';
    const proposed = isNamed ? { [first]: second } : (first ?? {});
    const options = (isNamed ? third : (second as SetOptions | undefined)) ?? {};
    if (!this._checkValid(proposed, options, false)) return false;
    this.#change(proposed, options);
    return this;
  }

  unset(name: string, options?: SetOptions): this | false {
    return this.set(name, undefined, { ...options, unset: true });
  }

  clear(options: SetOptions = {}): this | false {
    // Lists the names with undefined values, since `unset` looks only at the names. Going through
    // `set` gives each removed attribute its event.
    const none = Object.fromEntries(Object.keys(this.attributes).map((name) => [name, undefined]));
    return this.set(none, { ...options, unset: true });
  }

  /**
   * Handlers may set more attributes. Each attribute has its own event immediately. The general "change" event follows
   * when no more attributes change.
   */
  #change(proposed: Attributes, options: SetOptions, isSaved = false): void {
    // True if a handler of a running change has called this again. Only the outermost call resets
    // the state and triggers "change", so `previousAttrs` and the changed names cover the
    // handlers' changes too.
    const isNested = this.#isSetting;
    if (!isNested) {
      this.#changed.clear();
      this.previousAttrs = { ...this.attributes };
      this.#pendingChangeOptions = undefined;
    }
    this.#isSetting = true;
    try {
      // Decided before any value is written. A name that doesn't exist yet counts as changed even
      // if its new value is undefined.
      const changed = Object.entries(proposed).filter(([name, value]) =>
        options.unset ? name in this.attributes : !(name in this.attributes) || !isSame(this.attributes[name], value),
      );
      for (const [name, value] of changed) {
        if (options.unset) delete this.attributes[name];
        else this.attributes[name] = value;
        this.#changed.add(name);
        // Values from the server aren't numbered, otherwise each response would leave the model
        // unsaved.
        if (!isSaved) this.#unsaved.set(name, ++this.#changeCount);
      }
      // A separate loop, so that the first handler already sees all the new values.
      for (const [name, value] of changed) {
        // Silent changes don't request the general event. If several changes precede it, its
        // handlers get the options of the latest one.
        if (!options.silent) this.#pendingChangeOptions = options;
        this.TriggerInternal(
          Boolean(options.silent),
          `${EventType.CHANGE}:${name}`,
          this,
          options.unset ? null : value,
          options,
        );
      }
      while (!isNested && this.#pendingChangeOptions) {
        const pendingOptions = this.#pendingChangeOptions;
        // Cleared before the event, because a handler that changes something sets it again and
        // thereby causes another round.
        this.#pendingChangeOptions = undefined;
        this.trigger(EventType.CHANGE, this, pendingOptions);
      }
    } finally {
      // Also reached if a handler throws. Otherwise each later change would count as nested, and
      // "change" would never be triggered again.
      if (!isNested) this.#isSetting = false;
    }
  }

  /** Copies the attributes of another model. Returns whether the named attribute, or any, has changed. */
  Merge(other: Model, name?: string | null, silent = false): boolean {
    const before = this.attributes;
    // Must come before the change, as `before` is the object that is then updated in place.
    // Attributes that the other model lacks are left alone.
    const changed = Object.keys(other.attributes).filter((key) => other.attributes[key] !== before[key]);
    this.#change(copyInto({}, other.attributes, null, true), { silent });
    return typeof name === 'string' ? changed.includes(name) : changed.length > 0;
  }

  /** Applies values from the server, except for attributes with unsaved changes. */
  TakeSaved(saved: Attributes, options: SetOptions): void {
    const merged = Object.entries(mergeDeep(this.attributes, saved));
    // The merge contains all attributes, but only names in the response may be updated. With
    // unsaved `size` 2, a response of `{ size: 1, owner: 'Ann' }` updates only `owner`.
    const updates = merged.filter(([name]) => name in saved && !this.#unsaved.has(name));
    this.#change(Object.fromEntries(updates), options, true);
  }

  /** Changes made after the request was sent remain unsaved. */
  #markSaved(names: readonly string[], lastChange: number): void {
    // If `title` was changed as number 3 and the request was sent at number 2, the title remains
    // unsaved. Names without an entry count as 0, and deleting them has no effect.
    for (const name of names) if ((this.#unsaved.get(name) ?? 0) <= lastChange) this.#unsaved.delete(name);
  }

  /** Returns the URL for requests about this record. */
  #getOwnUrl(): string | undefined {
    if (this.url !== undefined) return getUrl(this, this);
    const root = this._saveUrl();
    // A new model has no address of its own, so the root is used. Otherwise "/tasks" and "/tasks/"
    // both give "/tasks/1" for the id 1, and a slash within an id is encoded.
    return root === undefined || this.isNew()
      ? root
      : `${root.replace(/\/$/, '')}/${encodeURIComponent(String(this.GetId()))}`;
  }

  _saveUrl(): string | undefined {
    // The model's own `urlRoot` comes before the URL of its collection. The result is undefined if
    // there is neither.
    return this.urlRoot ?? (this.#collection && getUrl(this.#collection, this.#collection)) ?? undefined;
  }

  #send(
    method: Parameters<SyncFunction>[0],
    options: RequestOptions,
    extraOptions: object,
    succeed: (response: unknown) => boolean,
  ): RequestHandle | undefined {
    const url = options.url ?? (method === 'create' ? (this._saveUrl() ?? getUrl(this, this)) : this.#getOwnUrl());
    // Thrown to the caller directly, without an "error" event. By then, `save` without `wait` has
    // already changed the model.
    if (url === undefined && !this.customURL) throw new URLError('A "url" property or function must be specified');
    const syncOptions: SyncOptions = {
      ...options,
      ...extraOptions,
      url,
      success: (response) => {
        // Writes to the caller's own object, so callbacks find the handle in the options they
        // know. It is read only now, when the response has arrived.
        Object.assign(options, { xhr: syncOptions.xhr });
        // `succeed` returns false if it has rejected the response and reported the error itself.
        // The `success` callback is then skipped.
        if (succeed(response)) call(options.success, this, response, options);
      },
      error: (handle, status, error) => this.#fail(options, handle, status, error),
    };
    return _internalSync(method, this, syncOptions);
  }

  #fail(options: RequestOptions, handle: RequestHandle | undefined, status: string, error: unknown): void {
    this.trigger(EventType.ERROR, this, error, options, handle, status);
    call(options.error, this, error, options, handle, status);
  }

  #triggerSync(response: unknown, options: RequestOptions): void {
    this.TriggerInternal(Boolean(options.silent), EventType.SYNC, this, response, options);
  }

  fetch(options: RequestOptions = {}): RequestHandle | undefined {
    // Edits made before the request give way to the fetched values, while edits made during it
    // have higher numbers and are kept.
    const lastChange = this.#changeCount;
    return this.#send('read', options, {}, (response) => {
      this.#triggerSync(response, options);
      const saved = this.#parseResponse(response);
      if (!this._checkValid(saved, options, false)) return true;
      this.#markSaved(Object.keys(saved), lastChange);
      this.TakeSaved(saved, options);
      return true;
    });
  }

  /** Returns false if the values are invalid. Nothing is sent then. */
  save(attributes?: Attributes | null, options?: RequestOptions): RequestHandle | undefined | false;
  save(name: string, value: unknown, options?: RequestOptions): RequestHandle | undefined | false;
  /** Accepts more names, each followed by its value, and then the options. */
  save(name: string, value: unknown, ...more: readonly unknown[]): RequestHandle | undefined | false;
  save(first?: Attributes | string | null, ...more: readonly unknown[]): RequestHandle | undefined | false {
    const { attributes, options: givenOptions } = readSaveArguments(first, more);
    const options: RequestOptions = Object(givenOptions ?? {});
    if (!this._checkValid(attributes ?? {}, options, true)) return false;
    // Comes before the check for a new model, so a given id counts: `save({ id: 5 })` on a new
    // model sends an update. With `wait`, the id isn't set yet and a record is created.
    if (!options.wait && attributes) this.#change(attributes, options);
    const isCreate = options.forceNew === true || this.isNew();
    // With `wait`, the new values aren't in the model yet and have to be added to what is sent.
    const saveAttrs = { ...this.toJSON(), ...(options.wait && attributes) };
    const method = isCreate ? 'create' : options.patch ? 'patch' : 'update';
    const attrs = options.attrs ?? (options.patch ? attributes : saveAttrs);
    // A new record can't be patched. It is created, but with `patch` only the given attributes are
    // sent.
    const body = isCreate && options.patch ? attrs : saveAttrs;
    const sent = method === 'patch' ? attrs : body;
    // Read after the local change, so that the values of this call count as sent.
    const lastChange = this.#changeCount;
    return this.#send(method, options, { attrs, saveAttrs: body }, (response) => {
      const hasContent = isPlainRecord(response) && Object.keys(response).length > 0;
      // Checked before anything is applied, so an invalid response leaves the model new and its
      // changes unsaved.
      if (hasContent && isCreate && !this._checkValid(this.#parseResponse(response), options, true)) {
        this.#fail(options, undefined, 'invalid', this.validationError);
        return false;
      }
      // Values in the response replace those that were sent.
      const responseValues = hasContent ? this.#parseResponse(response) : {};
      // Must come before the values are taken over, because those of unsaved attributes are
      // ignored.
      this.#markSaved(Object.keys(Object(sent)), lastChange);
      this.TakeSaved({ ...(options.wait && attributes), ...responseValues }, options);
      // Applying the response has just filled this. It is cleared before "sync", whose handlers
      // therefore see no changed attributes.
      this.#changed.clear();
      this.#triggerSync(response, options);
      return true;
    });
  }

  /** Returns false for a new model: the server doesn't know it, so only the event is triggered. */
  destroy(options: RequestOptions = {}): RequestHandle | undefined | false {
    const triggerDestroy = () => this.trigger(EventType.DESTROY, this, this.#collection, options);
    if (this.isNew()) {
      triggerDestroy();
      call(options.success, this, undefined, options);
      return false;
    }
    // Kept for the response, since a handler of "destroy" may have detached the model by then.
    const collection = this.#collection;
    const handle = this.#send('delete', options, {}, (response) => {
      if (isPlainRecord(response)) collection?._setPagingReturnValues(response, options, true);
      if (options.wait) triggerDestroy();
      this.#triggerSync(response, options);
      return true;
    });
    // Follows the request, whose URL may depend on the collection. If no URL is found, the
    // exception prevents the event and the model isn't reported as destroyed.
    if (!options.wait) triggerDestroy();
    return handle;
  }
}

// Set on the prototype, so that a subclass or a single model can replace it with its own function.
Model.prototype.sync = restSync;
