/*
 * Backs a composite element with observables for its properties and a view model, and keeps the
 * two in step with the view. Creation has a fixed order: the subtree is hidden, the view model is
 * made and its `activated` is awaited, then the view replaces the element's children and is bound.
 * Property writes end up in the observables that the view's bindings follow. Until the view is
 * rendered, the view model gets neither connection callbacks nor property changes, though its
 * methods can already be called.
 */
import { attachContent } from '../binding/context.ts';
import { attributeToPropertyName, topLevelName } from '../elements/attributeNames.ts';
import {
  CHILD_BINDING_PROVIDER,
  findBindingProviderType,
  type ProviderMarked,
} from '../elements/bindingProviderType.ts';
import { BaseCustomElementBridge } from '../elements/bridge.ts';
import { KestrixElementError } from '../elements/elementError.ts';
import type { ElementState } from '../elements/elementState.ts';
import type { PropertyMetadata } from '../elements/metadata.ts';
import { isMovingInPage } from '../elements/moving.ts';
import type { PropertyChange } from '../elements/propertyChange.ts';
import { getNestedValue } from '../elements/propertyValues.ts';
import { countSlotNodes, getSlotMapWithBlocks } from '../elements/slots.ts';
import { getUniqueId } from '../elements/uniqueId.ts';
import { getDefaultValue } from '../kernel/metadata/defaultValues.ts';
import { type Observable, observable } from '../observable/index.ts';
import type { CompositeDefinition } from './definition.ts';
import { pendingSubtree } from './hooks.ts';
import { makeProperties, type OwnProperties } from './properties.ts';
import { invokeViewModelMethod, ViewModelContext } from './viewModel.ts';

/** A view model whose view has been rendered. */
interface RenderedViewModel<Properties extends object> {
  readonly viewModel: object;
  readonly context: ViewModelContext<Properties>;
  isConnected: boolean;
}

/** Stores a composite's properties as observables for its view, and connects its view model with its view. */
export class CompositeBridge<Properties extends object> extends BaseCustomElementBridge implements OwnProperties {
  readonly #definition: CompositeDefinition<Properties>;
  /**
   * Keyed by top-level name and filled on first use, so `options.colour` has no entry of its own.
   */
  readonly #values = new Map<string, Observable<unknown>>();
  #viewModel: object | undefined;
  #rendered: RenderedViewModel<Properties> | undefined;

  constructor(state: ElementState, definition: CompositeDefinition<Properties>) {
    super(state, definition.parts.properties);
    this.#definition = definition;
  }

  get viewModel(): object | undefined {
    return this.#viewModel;
  }

  override CallMethod(name: string, parameters: readonly unknown[]): unknown {
    if (this.#viewModel) return invokeViewModelMethod(this.#viewModel, name, parameters);
    throw new KestrixElementError(this.element, 'Cannot access methods before element is upgraded.');
  }

  override connected(): void {
    super.connected();
    this.#reportConnection(true);
  }

  /**
   * A move within the page isn't reported. The `connected` call that follows it finds the view
   * model still marked as connected, so it's dropped as well.
   */
  override disconnected(): void {
    super.disconnected();
    if (!isMovingInPage()) this.#reportConnection(false);
  }

  /**
   * Reading `value` is what makes a computation depend on the property. For `options.colour` it
   * depends on the whole of `options`, so a write to another part of that object runs it again
   * too.
   */
  followProperty(path: string): unknown {
    const name = topLevelName(path);
    return Object.hasOwn(this.properties, name)
      ? getNestedValue(this.#valueOf(name).value, path)
      : this.getProperty(path);
  }

  setOwnProperty(path: string, value: unknown): void {
    this.SetProperty(path, value, 'internal');
  }

  protected override InitializeElement(): void {
    pendingSubtree.current.markPendingSubtreeHidden(this.element);
    this.#definition.installStyles();
    super.InitializeElement();
  }

  /**
   * Slot nodes are counted here, because the view later replaces the element's children. The view
   * model is stored before the wait, so methods work while `activated` is pending.
   */
  protected override async CreateComponent(): Promise<void> {
    const properties = makeProperties<Properties>(this.#definition.accessors, this);
    const context = new ViewModelContext(this.element, properties, countSlotNodes(this.element), getUniqueId());
    const viewModel = this.#definition.makeViewModel(context);
    this.#viewModel = viewModel;
    await invokeViewModelMethod(viewModel, 'activated', [context]);
    // The element may have failed during the wait, and then no view is rendered.
    if (!this.State.isFailed()) this.#renderView(viewModel, context);
  }

  protected override ReadProperty(name: string): unknown {
    return this.#valueOf(name).peek();
  }

  /**
   * `undefined` restores the default. A value identical to the stored one still notifies, since an
   * object can be altered in place without becoming a new one.
   */
  protected override WriteProperty(name: string, value: unknown): void {
    const observed = this.#valueOf(name);
    const next = value === undefined ? this.#defaultOf(name) : value;
    if (next === observed.peek()) observed.changed();
    else observed.value = next;
  }

  protected override ParseAttributeValue(attribute: string, text: string, metadata: PropertyMetadata): unknown {
    const { parseFunction } = this.#definition.parts;
    if (!parseFunction) return super.ParseAttributeValue(attribute, text, metadata);
    const parse = (given: string) => super.ParseAttributeValue(attribute, given, metadata);
    return parseFunction(text, attributeToPropertyName(attribute), metadata, parse);
  }

  protected override beforePropertyChangedEvent(property: string, change: PropertyChange): void {
    if (this.#rendered) invokeViewModelMethod(this.#rendered.viewModel, 'propertyChanged', [{ property, ...change }]);
  }

  #valueOf(name: string): Observable<unknown> {
    let value = this.#values.get(name);
    if (!value) {
      value = observable(this.#defaultOf(name));
      this.#values.set(name, value);
    }
    return value;
  }

  #defaultOf(name: string): unknown {
    const metadata = this.properties[name];
    return metadata && getDefaultValue(metadata);
  }

  #renderView(viewModel: object, context: ViewModelContext<Properties>): void {
    const element: HTMLElement & ProviderMarked = this.element;
    const slots = getSlotMapWithBlocks(element);
    // Content that the application put into slots keeps the application's bindings, wherever the view shows it.
    const content = Object.values(slots).flat();
    // The result isn't used. The call has to happen while the nodes are still in the application's
    // markup and the element isn't yet marked 'databinding'.
    for (const node of content) if (node instanceof Element) findBindingProviderType(node);
    attachContent(element, content);
    element[CHILD_BINDING_PROVIDER] = 'databinding';
    pendingSubtree.current.unmarkPendingSubtreeHidden(element);
    const view = this.#definition.getView(element).copy();
    element.replaceChildren(view.content);
    // Starts as not connected, so that the report below isn't dropped as a repeat. If the element
    // left the page during activation, its next `connected` call makes the report instead.
    this.#rendered = { viewModel, context, isConnected: false };
    // Must run before the view is bound, because the view model may prepare values for it here.
    if (element.isConnected) this.#reportConnection(true);
    const endBindings = view.bind({
      $data: viewModel,
      $properties: context.properties,
      $uniqueId: context.uniqueId,
      $unique: context.unique,
      __kx_composite: element,
      __kx_slots: slots,
    });
    this.State.setBindingsDisposedCallback(endBindings);
  }

  /**
   * Reports only differences, and nothing before the view is rendered. The flag changes before the
   * call, so a view model that removes its element inside `connected` still gets a matching
   * `disconnected`.
   */
  #reportConnection(isConnected: boolean): void {
    const shown = this.#rendered;
    if (!shown || shown.isConnected === isConnected) return;
    shown.isConnected = isConnected;
    invokeViewModelMethod(shown.viewModel, isConnected ? 'connected' : 'disconnected', [shown.context]);
  }
}
