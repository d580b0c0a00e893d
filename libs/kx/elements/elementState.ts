import { Context } from '../kernel/busy/context.ts';
import { Deferred } from '../kernel/deferred.ts';
import { attributeToPropertyName } from './attributeNames.ts';
import type { BindingProvider } from './bindingProvider.ts';
import { findBindingProviderType, storeBindingProviderType } from './bindingProviderType.ts';
import { getClassSet } from './classSet.ts';
import { getElementInfo, KestrixElementError } from './elementError.ts';
import type { TrackChildren } from './metadata.ts';
import { getElementDescriptor, getElementProperties } from './registry.ts';
import { getSlotMap, type SlotMap } from './slots.ts';
import { collectTrackedChildren, waitForCreatedChild, waitForDefinedChild } from './trackedChildren.ts';

/** Returns the name of an element: the first of its labels that has text. `read` returns the text of an attribute. */
function findDescriptiveText(document: Document, read: (attribute: string) => string): string {
  const textOf = (id: string) => (id && document.getElementById(id)?.textContent) || '';
  const text =
    read('aria-label') ||
    read('title') ||
    textOf(read('labelled-by')) ||
    read('label-hint') ||
    textOf(read('aria-labelledby'));
  return text.trim().replace(/\s+/g, ' ');
}

type CreationState =
  | 'WaitingToCreate'
  | 'Creating'
  | 'WaitingForBindings'
  | 'ApplyingBindings'
  | 'BindingsApplied'
  | 'PostCreateCallback'
  | 'Complete'
  | 'Incomplete'
  | 'BindingsDisposed';

/** Manages the creation of an element, which waits for its bindings and its children. */
export class ElementState {
  /**
   * Properties that code has set since their attribute was last applied. Setting the attribute again then takes effect,
   * even if its text is the same.
   */
  readonly dirtyProps = new Set<string>();

  #state: CreationState = 'WaitingToCreate';
  /** Classes that the page has set in the class attribute. Excludes classes that the element has added itself. */
  #outerClasses: ReadonlySet<string> | undefined;
  readonly #initialClasses: string | null;

  #providerType: string | undefined;
  #provider: BindingProvider | undefined;
  #pendingProvider: Deferred<BindingProvider | undefined> | undefined;
  #providerPromise: Promise<BindingProvider | undefined> | undefined;
  #preCreatedPromise: Promise<void> | undefined;
  #createdPromise: Promise<void> | undefined;
  #bindingsAppliedCallback: (() => void) | undefined;
  #bindingsDisposedCallback: (() => void) | undefined;
  #resolveBusyState: (() => void) | undefined;

  #slotMap: SlotMap | undefined;
  #slotSet: ReadonlySet<Node> | undefined;
  #useBinding: boolean | undefined;

  constructor(readonly Element: HTMLElement) {
    this.#initialClasses = Element.getAttribute('class');
  }

  startCreationCycle(): void {
    if (this.isFailed()) return;
    if (!this.#preCreatedPromise || this.#state === 'WaitingToCreate') this.#enterState('Creating');
    if (this.#resolveBusyState) {
      throw new KestrixElementError(this.Element, 'Registering busy state before previous state is resolved.');
    }
    this.#resolveBusyState = Context.getContext(this.Element)
      .getBusyContext()
      .addBusyState({ description: () => `${getElementInfo(this.Element)} is being upgraded.` });
  }

  /** Stops blocking the page. Called when the element is complete, or leaves the page before that. */
  pauseCreationCycle(): void {
    this.#resolveBusyState?.();
    this.#resolveBusyState = undefined;
  }

  /** Marks the element as incomplete, because its creation can't even start. */
  abandonCreationCycle(): void {
    if (!this.isFailed()) this.#enterState('Incomplete');
  }

  resetCreationCycle(): void {
    this.#providerPromise = undefined;
    this.#preCreatedPromise = undefined;
    this.#createdPromise = undefined;
    this.#enterState('WaitingToCreate');
  }

  /** Calls `create` when the bindings are applied and the tracked children are created. */
  setCreateCallback(create: () => unknown): void {
    if (this.isFailed()) return;
    this.#enterState('WaitingForBindings');
    this.#preCreatedPromise ??= this.GetPreCreatedPromise();
    this.#createdPromise = this.#create(this.#preCreatedPromise, create);
    void this.#createdPromise.then(
      () => this.#enterState('Complete'),
      (reason) => {
        this.#enterState('Incomplete');
        // Reports the error, since there may be no other listener. Without a reason, the element was only disposed of.
        if (reason !== undefined) throw reason;
      },
    );
  }

  setBindingProviderCallback(callback: () => void): void {
    this.#bindingsAppliedCallback = callback;
  }

  setBindingsDisposedCallback(callback: () => void): void {
    this.#bindingsDisposedCallback = callback;
  }

  beginApplyingBindings(): void {
    this.#providerType = 'databinding';
    storeBindingProviderType(this.Element, 'databinding');
    if (!this.isComplete()) this.#enterState('ApplyingBindings');
  }

  isComplete(): boolean {
    return this.#state === 'Complete';
  }

  isCreating(): boolean {
    return this.#state === 'Creating';
  }

  isFailed(): boolean {
    return this.#state === 'Incomplete' || this.#state === 'BindingsDisposed';
  }

  isPostCreateCallbackOrComplete(): boolean {
    return this.#state === 'PostCreateCallback' || this.#state === 'Complete';
  }

  canHandleAttributes(): boolean {
    return !this.isFailed() && this.#state !== 'WaitingToCreate';
  }

  allowPropertySets(): boolean {
    return this.isCreating() || this.#state === 'ApplyingBindings' || this.#areBindingsApplied();
  }

  allowPropertyChangedEvents(): boolean {
    return this.#areBindingsApplied();
  }

  getTrackChildrenOption(): TrackChildren {
    return getElementDescriptor(this.Element.tagName).metadata?.extension?._TRACK_CHILDREN ?? 'none';
  }

  getBindingProviderType(): string {
    this.#providerType ??= findBindingProviderType(this.Element);
    return this.#providerType;
  }

  /** Resolves when the element is bound. Resolves to undefined if no provider binds it. */
  getBindingProviderPromise(): Promise<BindingProvider | undefined> {
    this.#providerPromise ??= this.#awaitProvider();
    return this.#providerPromise;
  }

  resolveBindingProvider(provider: BindingProvider): void {
    this.#provider = provider;
    const pending = this.#pendingProvider;
    this.#pendingProvider = undefined;
    if (!pending) return;
    try {
      this.#markBindingsApplied();
      pending.resolve(provider);
    } catch (error) {
      pending.reject(error);
    }
  }

  rejectBindingProvider(reason?: unknown): void {
    this.#pendingProvider?.reject(reason);
    this.#pendingProvider = undefined;
  }

  disposeBindingProvider(): void {
    this.#bindingsDisposedCallback?.();
    if (this.isComplete()) return;
    this.rejectBindingProvider();
    this.#enterState('BindingsDisposed');
  }

  getBindingProvider(): BindingProvider | undefined {
    return this.#provider;
  }

  getBindingProviderCleanNode(): (node: Node) => void {
    return (node) => this.#provider?.__CleanNode(node);
  }

  /** Whether a template directly inside the element uses expressions, even if the element itself doesn't. */
  getUseBindingFlag(): boolean {
    this.#useBinding ??= [...this.Element.children].some(
      (child) => child.localName === 'template' && child.hasAttribute('data-kx-use-binding'),
    );
    return this.#useBinding;
  }

  /** Returns the name of the element for screen readers and messages. */
  getDescriptiveText(): string {
    const properties = getElementProperties(this.Element);
    return findDescriptiveText(this.Element.ownerDocument, (attribute) => {
      const name = attributeToPropertyName(attribute);
      if (Object.hasOwn(properties, name)) return String(Reflect.get(this.Element, name) ?? '');
      if (this.IsTransferAttribute(attribute)) return this.GetDescriptiveTransferAttributeValue(attribute);
      return this.Element.getAttribute(attribute) ?? '';
    });
  }

  /** Returns the slots as they were when the map was created. With `create`, creates the map if necessary. */
  getSlotMap(create: true): SlotMap;
  getSlotMap(create?: boolean): SlotMap | undefined;
  getSlotMap(create = false): SlotMap | undefined {
    if (create) this.#slotMap ??= getSlotMap(this.Element);
    return this.#slotMap;
  }

  getSlotSet(): ReadonlySet<Node> {
    this.#slotSet ??= new Set(Object.values(this.getSlotMap(true)).flat());
    return this.#slotSet;
  }

  setOuterClasses(classes: ReadonlySet<string>): void {
    this.PatchClasses(this.#outerClasses ?? getClassSet(this.#initialClasses), classes);
    this.#outerClasses = classes;
  }

  PatchClasses(before: ReadonlySet<string>, after: ReadonlySet<string>): void {
    for (const name of before) if (!after.has(name)) this.Element.classList.remove(name);
    for (const name of after) if (!before.has(name)) this.Element.classList.add(name);
  }

  /** Resolves when the element can be created: its bindings are applied and its tracked children are ready. */
  async GetPreCreatedPromise(): Promise<void> {
    const provider = await this.getBindingProviderPromise();
    const option = this.getTrackChildrenOption();
    if (option === 'none') return;
    await Promise.all(
      collectTrackedChildren(this.Element, option).map((child) =>
        provider ? waitForCreatedChild(child) : waitForDefinedChild(this.Element, child),
      ),
    );
  }

  GetCreatedPromise(): Promise<void> | undefined {
    return this.#createdPromise;
  }

  /** Whether the element has moved this attribute to an inner element. */
  IsTransferAttribute(_attribute: string): boolean {
    return false;
  }

  GetDescriptiveTransferAttributeValue(_attribute: string): string {
    return '';
  }

  async #create(preCreated: Promise<void>, create: () => unknown): Promise<void> {
    await preCreated;
    if (this.isFailed()) return Promise.reject();
    const created = create();
    this.#enterState('PostCreateCallback');
    await created;
  }

  #areBindingsApplied(): boolean {
    return this.#state === 'BindingsApplied' || this.isPostCreateCallbackOrComplete();
  }

  async #awaitProvider(): Promise<BindingProvider | undefined> {
    const type = this.getBindingProviderType();
    if (type !== 'none' && type !== 'vdom' && type !== 'databinding') {
      throw new KestrixElementError(this.Element, `Unknown binding provider '${type}'.`);
    }
    if (type === 'databinding' && !this.#provider) {
      this.#pendingProvider = new Deferred();
      return this.#pendingProvider.promise;
    }
    this.#markBindingsApplied();
    return this.#provider;
  }

  #markBindingsApplied(): void {
    this.#enterState('BindingsApplied');
    this.#bindingsAppliedCallback?.();
  }

  #enterState(state: CreationState): void {
    if (this.#state === 'BindingsDisposed') return;
    this.#state = state;
    if (state === 'WaitingToCreate') {
      this.Element.classList.remove('kx-complete');
    } else if (state === 'Complete') {
      this.#addClass('kx-complete');
      this.pauseCreationCycle();
    } else if (this.isFailed()) {
      this.#addClass('kx-incomplete');
      this.pauseCreationCycle();
    }
  }

  /**
   * Sets the attribute directly, since `classList` is several times slower, and every element gets one of these
   * classes.
   */
  #addClass(name: string): void {
    const { className } = this.Element;
    Element.prototype.setAttribute.call(this.Element, 'class', className ? `${className} ${name}` : name);
  }
}
