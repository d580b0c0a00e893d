/*
 * Keeps a component and its element in step: attributes and properties of the element become
 * props, and callbacks of the component become property changes and events. `CreateComponent` does
 * the first render. Later changes are stored at once but rendered in a microtask, so several of
 * them cost one render. While the renderer writes to the element, `#isPatching` keeps these writes
 * from coming back as changes by the application. Detaching unmounts the content but keeps the
 * stored properties.
 */
import { type Component, createElement } from 'preact';
import {
  attributeToPropertyName,
  eventTypeToEventListenerProperty,
  propertyNameToChangeEventType,
  topLevelName,
} from '../elements/attributeNames.ts';
import { CHILD_BINDING_PROVIDER, type ProviderMarked } from '../elements/bindingProviderType.ts';
import { BaseCustomElementBridge } from '../elements/bridge.ts';
import { KestrixElementError } from '../elements/elementError.ts';
import type { PropertyChange } from '../elements/propertyChange.ts';
import type { VComponentDefinition } from './definition.ts';
import { ElementEvents } from './elementEvents.ts';
import { ElementTree } from './elementTree.ts';
import { type ElementHost, markAsHosted } from './patchRender.ts';
import { RootPatch, type RootProps } from './rootPatch.ts';
import { ElementSlots } from './slots/elementSlots.ts';
import type { VComponentState } from './state.ts';

interface MovableComponent {
  /** Called when the element was moved within the page. */
  handleMoved(): void;
}

const isMovable = (component: object): component is MovableComponent => 'handleMoved' in component;

/** Connects an element with the virtual-DOM component that renders its content. */
export class VComponentController<Props extends object> extends BaseCustomElementBridge implements ElementHost {
  declare readonly State: VComponentState;
  readonly #definition: VComponentDefinition<Props>;
  readonly #events: ElementEvents;
  /** Properties for the component, except for the content of slots and global properties. */
  readonly #props: Record<string, unknown> = {};
  #component: Component<Props> | undefined;
  #tree: ElementTree | undefined;
  #slots: ElementSlots | undefined;
  #root: RootPatch | undefined;

  #isCheckPending = false;
  #wasConnected = false;
  /** Attributes that changed while there was no component. */
  #missedAttributes: Set<string> | undefined;
  #isRendered = false;
  #isRenderPending = false;
  #isPatching = false;

  constructor(state: VComponentState, definition: VComponentDefinition<Props>) {
    super(state, definition.metadata.properties ?? {});
    this.#definition = definition;
    this.#events = new ElementEvents(state.Element);
    const { events = {}, extension } = definition.metadata;
    for (const [type, metadata] of Object.entries(events)) {
      this.#props[eventTypeToEventListenerProperty(type)] = this.#events.createAction(type, metadata);
    }
    // The component calls, for example, `onValueChanged` with a new value. With 'internal',
    // `FirePropertyChangeEvent` reports the change without asking the state.
    for (const name of extension?._WRITEBACK_PROPS ?? []) {
      const property = eventTypeToEventListenerProperty(propertyNameToChangeEventType(name));
      this.#props[property] = (value: unknown) => this.SetProperty(name, value, 'internal');
    }
  }

  /**
   * Fails before the first render and again after detaching, since `HandleDetached` drops the
   * component.
   */
  override CallMethod(name: string, parameters: readonly unknown[]): unknown {
    const component = this.#component;
    if (!component) throw new KestrixElementError(this.element, 'Cannot access methods before element is upgraded.');
    return Reflect.apply(Reflect.get(component, name), component, parameters);
  }

  override connected(): void {
    this.#checkConnection();
  }

  override disconnected(): void {
    this.#checkConnection();
  }

  override attributeChanged(attribute: string, before: string | null, after: string | null): void {
    const name = topLevelName(attributeToPropertyName(attribute));
    if (this.#isPatching || this.properties[name]?.readOnly) return;
    // While the state can't handle attributes, their names are kept for the next
    // `InitializeElement`. Before the first one there is no set, which is how that method
    // recognizes its first run.
    if (!this.State.canHandleAttributes()) this.#missedAttributes?.add(attribute);
    super.attributeChanged(attribute, before, after);
  }

  override setProperty(path: string, value: unknown): void {
    if (!this.#isPatching) super.setProperty(path, value);
  }

  componentRenders(component: Component<Props>): void {
    this.#component = component;
  }

  patchElement(props: RootProps): void {
    this.#root ??= new RootPatch(this.State, this.State.globalValues);
    const root = this.#root;
    this.#patch(() => root.apply(props));
  }

  protected override InitializeElement(): void {
    const { element } = this;
    // An existing set means that the element was initialized before, so only the missed attributes
    // are passed on. Each is read now, so one that changed twice counts once, with its latest
    // text.
    const missed = this.#missedAttributes;
    this.#missedAttributes = new Set();
    if (missed) {
      for (const attribute of missed) {
        const text = element.getAttribute(attribute);
        // The earlier text isn't known here, so one is chosen that differs from the current text:
        // null before 'a' if the attribute is present, '' before null if it was removed.
        super.attributeChanged(attribute, text === null ? '' : null, text);
      }
      return;
    }
    super.InitializeElement();
    for (const [attribute, property] of this.#definition.globalProperties) {
      const text = element.getAttribute(attribute);
      if (text !== null) this.State.globalValues[property] = text;
    }
  }

  protected override CreateComponent(): void {
    const element: HTMLElement & ProviderMarked = this.element;
    this.#slots ??= new ElementSlots(this.State, this.#definition.metadata);
    element[CHILD_BINDING_PROVIDER] = 'vdom';
    this.#isRendered = true;
    this.#render();
    this.#slots.parkUnplaced();
  }

  protected override HandleDetached(): void {
    const { State, element } = this;
    // Creation is still running. The check is repeated when it's done, and skips an element that
    // is back in the page by then.
    if (!State.isComplete()) {
      const detachIfRemoved = () => {
        if (State.isComplete() && !element.isConnected) this.HandleDetached();
      };
      // The element's state reports errors itself.
      State.GetCreatedPromise()?.then(detachIfRemoved, () => {});
      return;
    }
    State.resetCreationCycle();
    this.#isRendered = false;
    this.#component = undefined;
    // Emptying the element changes it too, so this runs as a patch. The tree object stays, and the
    // next `CreateComponent` renders into it again.
    this.#patch(() => this.#tree?.clear());
    this.#root?.release();
    this.#slots?.disconnect();
  }

  protected override HandleAttributeChanged(attribute: string, _before: string | null, after: string | null): void {
    const property = this.#definition.globalProperties.get(attribute);
    if (!property) return;
    // A removed attribute becomes undefined, for which a default can be filled in. Null would
    // count as a value.
    const value = after ?? undefined;
    this.State.globalValues[property] = value;
    this.#root?.storeValue(property, value);
    this.#requestRender();
  }

  protected override ReadProperty(name: string): unknown {
    const value = this.#props[name];
    const { defaultProps } = this.#definition.component;
    return value === undefined && defaultProps ? Reflect.get(defaultProps, name) : value;
  }

  protected override WriteProperty(name: string, value: unknown): void {
    this.#props[name] = value;
  }

  protected override FirePropertyChangeEvent(name: string, change: PropertyChange): void {
    if (change.updatedFrom === 'internal' || this.State.allowPropertyChangedEvents()) {
      this.#events.addChange(propertyNameToChangeEventType(name), change);
    }
    // A read-only property is only reported by the component, so its change needs no render.
    if (!this.properties[name]?.readOnly) this.#requestRender();
  }

  /** Waits until the end of the task, so that an element keeps its component when it's moved. */
  #checkConnection(): void {
    if (this.#isCheckPending) return;
    this.#isCheckPending = true;
    queueMicrotask(() => {
      this.#isCheckPending = false;
      const { isConnected } = this.element;
      // Nothing changed overall. Removing and inserting the element within one task gives two
      // callbacks but one check, with true on both sides: it moved. Inserting and removing a new
      // element gives false twice, and nothing happens.
      if (isConnected === this.#wasConnected) {
        const component = this.#component;
        if (isConnected && component && isMovable(component)) component.handleMoved();
        return;
      }
      this.#wasConnected = isConnected;
      // Calls the base class, since the overrides here would only schedule another check.
      if (isConnected) super.connected();
      else super.disconnected();
    });
  }

  /** Renders only once for all changes in a task. */
  #requestRender(): void {
    if (!this.#isRendered || this.#isRenderPending) return;
    this.#isRenderPending = true;
    queueMicrotask(() => {
      this.#isRenderPending = false;
      // The element may have been detached since the request, and rendering now would fill it
      // again.
      if (this.#isRendered) this.#render();
    });
  }

  #render(): void {
    this.#tree ??= new ElementTree(this.State);
    const tree = this.#tree;
    // Later sources win: global values over properties, and these over slots. This holds for
    // undefined values too.
    const props: Props = Object.assign(Object.create(null), this.#slots?.props, this.#props, this.State.globalValues);
    this.#patch(() => tree.render(markAsHosted(this, createElement(this.#definition.component, props))));
  }

  /** Runs `work`, and ignores the changes that it makes to the component's own element. */
  #patch(work: () => void): void {
    // Patches can nest. Restoring the former value, instead of false, keeps an outer patch active
    // when an inner one ends, and `finally` does so even if the renderer throws.
    const wasPatching = this.#isPatching;
    this.#isPatching = true;
    try {
      work();
    } finally {
      this.#isPatching = wasPatching;
    }
  }
}
