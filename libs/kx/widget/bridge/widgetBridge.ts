import { pendingSubtree } from '../../composite/hooks.ts';
import { propertyNameToAttribute, topLevelName } from '../../elements/attributeNames.ts';
import { BaseCustomElementBridge, forEachThenThrow } from '../../elements/bridge.ts';
import { attributeToPropertyValue } from '../../elements/coercion.ts';
import { KestrixElementError } from '../../elements/elementError.ts';
import type { ElementState } from '../../elements/elementState.ts';
import type { PropertiesMetadata } from '../../elements/metadata.ts';
import type { PropertyChange, UpdatedFrom } from '../../elements/propertyChange.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { withValueAt } from '../../elements/valueAtPath.ts';
import type { PlainRecord } from '../../kernel/plainRecord.ts';
import type { BaseComponent } from '../baseComponent.ts';
import { createWidget } from '../elementWidgets.ts';
import { relocatingSlots } from '../slotRelocation.ts';
import type { WidgetHost } from '../widgetHost.ts';
import type { WidgetElementMetadata, WidgetExtension, WidgetPropertyMetadata } from './metadata.ts';

/**
 * Returns the element with this tag inside a custom element. If there is none, creates it and moves all content without
 * a slot into it.
 */
function getInnerElement(element: HTMLElement, tag: string): HTMLElement {
  const first = [...element.children].find((child) => !getSlotAssignment(child));
  const inner = first instanceof HTMLElement && first.localName === tag ? first : makeInnerElement(element, tag);
  inner.setAttribute('data-kx-internal', '');
  return inner;
}

function makeInnerElement(element: HTMLElement, tag: string): HTMLElement {
  const inner = element.ownerDocument.createElement(tag);
  inner.append(...[...element.childNodes].filter((node) => !getSlotAssignment(node)));
  element.append(inner);
  return inner;
}

/** Shared by all elements of one tag. */
export interface WidgetElementDefinition {
  readonly extension: WidgetExtension;
  readonly properties: PropertiesMetadata;
  /** Properties that are attributes of the inner element, not options. */
  readonly innerAttributes: ReadonlyMap<string, WidgetPropertyMetadata>;
  /** Names of properties by option, if they differ. */
  readonly propertyNames: ReadonlyMap<string, string>;
  readonly getInnerTag: (element: HTMLElement) => string | undefined;
}

export function defineWidgetElement(
  { extension, properties: declaredProperties = {} }: WidgetElementMetadata,
  properties: PropertiesMetadata,
  getInnerTag: (element: HTMLElement) => string | undefined = () => extension._INNER_ELEM,
): WidgetElementDefinition {
  return {
    extension,
    properties,
    innerAttributes: new Map(
      Object.entries(declaredProperties).filter(([, metadata]) => metadata.extension?._COPY_TO_INNER_ELEM),
    ),
    propertyNames: new Map(Object.entries(extension._ALIASED_PROPS ?? {}).map(([name, option]) => [option, name])),
    getInnerTag,
  };
}

const focusEvents = ['focus', 'blur'] as const;

/**
 * Connects a custom element with the widget behind it. Properties that are set before the widget exists become its
 * initial options.
 */
export class WidgetBridge extends BaseCustomElementBridge implements WidgetHost {
  readonly #definition: WidgetElementDefinition;
  #options: PlainRecord = {};
  /** Values for attributes of the inner element, until it exists. */
  readonly #innerValues = new Map<string, unknown>();
  #widgetElement: HTMLElement | undefined;
  #widget: BaseComponent | undefined;
  /** Inner element whose focus was reported on the custom element. */
  #focused: EventTarget | null = null;
  readonly #relay = (event: FocusEvent) => this.#relayFocus(event);

  constructor(state: ElementState, definition: WidgetElementDefinition) {
    super(state, definition.properties);
    this.#definition = definition;
  }

  /** Returns an attribute that the page has set on the custom element, and that is now on the inner one. */
  getMovedAttribute(name: string): string | null {
    const { _GLOBAL_TRANSFER_ATTRS = [] } = this.#definition.extension;
    return _GLOBAL_TRANSFER_ATTRS.includes(name) ? (this.#widgetElement?.getAttribute(name) ?? null) : null;
  }

  /** Element that takes the focus. The custom element itself until the widget exists. */
  get focusElement(): HTMLElement {
    return this.#widget?.GetFocusElement() ?? this.element;
  }

  getPropertyForAlias(option: string): string {
    return this.#definition.propertyNames.get(option) ?? option;
  }

  isWriteback(option: string): boolean {
    return this.properties[this.getPropertyForAlias(option)]?.writeback ?? false;
  }

  override CallMethod(name: string, parameters: readonly unknown[]): unknown {
    const widget = this.#widget;
    if (!widget) throw new KestrixElementError(this.element, 'Cannot access methods before element is upgraded.');
    const method: unknown = Reflect.get(widget, name);
    if (typeof method !== 'function')
      throw new KestrixElementError(this.element, `The widget has no method '${name}'.`);
    return relocatingSlots(() => method.apply(widget, parameters));
  }

  override SetProperty(path: string, value: unknown, updatedFrom: UpdatedFrom): void {
    const name = topLevelName(path);
    if (!this.#isOption(name)) {
      super.SetProperty(path, value, updatedFrom);
      return;
    }
    const validValue = this.ValidatePropertySet(path, value);
    if (value === undefined && name === path) this.#unset(name);
    else this.#writeOption(path, validValue);
    this.State.dirtyProps.add(name);
  }

  /** Passes all new option values to the widget at once. */
  override setProperties(properties: Readonly<Record<string, unknown>>): void {
    const options: PlainRecord = {};
    try {
      forEachThenThrow(Object.entries(properties), ([path, value]) => {
        if (!this.#widget || path.includes('.') || !this.#isOption(path)) {
          this.setProperty(path, value);
          return;
        }
        const option = this.#optionPath(path);
        const validValue = this.ValidatePropertySet(path, value);
        options[option] = value === undefined ? this.#widget.getDefault(option) : validValue;
        this.State.dirtyProps.add(path);
      });
    } finally {
      this.#widget?.writeOptions(options);
    }
  }

  protected override ReadProperty(name: string): unknown {
    const inner = this.#definition.innerAttributes.get(name);
    if (inner) return this.#widgetElement ? readInner(this.#widgetElement, name, inner) : this.#innerValues.get(name);
    const option = this.#optionPath(name);
    return this.#widget ? this.#widget.readOption(option) : this.#options[option];
  }

  /** Only called for properties of the inner element. */
  protected override WriteProperty(name: string, value: unknown): void {
    if (this.#widgetElement) writeInner(this.#widgetElement, name, value);
    else this.#innerValues.set(name, value);
  }

  protected override FirePropertyChangeEvent(name: string, change: PropertyChange): void {
    // The inner element may have converted the value.
    const value = this.#definition.innerAttributes.has(name) ? this.ReadProperty(name) : change.value;
    super.FirePropertyChangeEvent(name, { ...change, value });
  }

  protected override InitializeElement(): void {
    if (this.#definition.extension._CONTROLS_SUBTREE_HIDDEN) {
      pendingSubtree.current.markPendingSubtreeHidden(this.element);
    }
    super.InitializeElement();
  }

  protected override CreateComponent(): void {
    const { element } = this;
    const { extension, getInnerTag } = this.#definition;
    const innerTag = getInnerTag(element);
    const widgetElement = innerTag ? getInnerElement(element, innerTag) : element;
    this.#widgetElement = widgetElement;
    if (widgetElement !== element) {
      for (const name of extension._GLOBAL_TRANSFER_ATTRS ?? []) this.#moveAttribute(name);
      for (const [name, value] of this.#innerValues) writeInner(widgetElement, name, value);
      this.#innerValues.clear();
    }
    pendingSubtree.current.unmarkPendingSubtreeHidden(element);
    this.#widget = createWidget(extension._WIDGET, widgetElement, this.#options, this);
    this.#options = {};
    this.#listenToFocus();
    // The element may have left the page while it was waiting for its bindings. When it returns, it is handled as
    // reattached.
    if (!element.isConnected) this.HandleDetached();
  }

  protected override HandleReattached(): void {
    this.#listenToFocus();
    this.#widget?.__handleConnected();
  }

  protected override HandleDetached(): void {
    this.#widget?.__handleDisconnected();
    for (const type of focusEvents) this.element.removeEventListener(type, this.#relay, true);
  }

  protected override HandleAttributeChanged(name: string, before: string | null, after: string | null): void {
    const { _GLOBAL_TRANSFER_ATTRS, _WATCHED_ATTRS } = this.#definition.extension;
    if (_GLOBAL_TRANSFER_ATTRS?.includes(name)) {
      if (after === null) this.#widgetElement?.removeAttribute(name);
      else this.#moveAttribute(name);
    } else if (_WATCHED_ATTRS?.includes(name)) {
      this.#widget?._WatchedAttributeChanged(name, before, after);
    }
  }

  #isOption(name: string): boolean {
    const metadata = this.properties[name];
    return metadata !== undefined && !metadata._eventListener && !this.#definition.innerAttributes.has(name);
  }

  /** Returns the name of the widget's option for a property. Also accepts the path of a nested value. */
  #optionPath(path: string): string {
    const name = topLevelName(path);
    return `${this.#definition.extension._ALIASED_PROPS?.[name] ?? name}${path.slice(name.length)}`;
  }

  #writeOption(path: string, value: unknown): void {
    const option = this.#optionPath(path);
    const [name = '', ...rest] = option.split('.');
    if (this.#widget) this.#widget.writeOption(option, value);
    else this.#options[name] = rest.length > 0 ? withValueAt(this.#options[name], rest, value) : value;
  }

  /** Resets a property to its default. */
  #unset(name: string): void {
    const previousValue = this.ReadProperty(name);
    this.FirePropertyChangeEvent(name, { value: undefined, previousValue, updatedFrom: 'external' });
    const option = this.#optionPath(name);
    const widget = this.#widget;
    if (widget) widget.writeOption(option, widget.getDefault(option), { _context: { skipEvent: true } });
    else delete this.#options[option];
  }

  #moveAttribute(name: string): void {
    const { element } = this;
    const value = element.getAttribute(name);
    if (value === null || !this.#widgetElement || this.#widgetElement === element) return;
    // Must come first. Removing the attribute here also removes it from the inner element, as if the page had done so.
    element.removeAttribute(name);
    this.#widgetElement.setAttribute(name, value);
  }

  /**
   * Reports the focus of an inner element on the custom element. Which inner element takes the focus can depend on the
   * state of the widget.
   */
  #listenToFocus(): void {
    const { element } = this;
    if (this.#widgetElement === element && this.focusElement === element) return;
    this.#focused = null;
    for (const type of focusEvents) element.addEventListener(type, this.#relay, true);
  }

  #relayFocus({ type, target, relatedTarget }: FocusEvent): void {
    const { element } = this;
    const isRelevant = type === 'focus' ? target === this.focusElement : target === this.#focused;
    if (target === element || !isRelevant) return;
    this.#focused = type === 'focus' ? target : null;
    element.dispatchEvent(new FocusEvent(type, { relatedTarget }));
  }
}

function readInner(element: HTMLElement, name: string, metadata: WidgetPropertyMetadata): unknown {
  if (!metadata.extension?._ATTRIBUTE_ONLY) return Reflect.get(element, name);
  const attribute = propertyNameToAttribute(name);
  return attributeToPropertyValue(element, attribute, element.getAttribute(attribute), metadata) ?? null;
}

function writeInner(element: HTMLElement, name: string, value: unknown): void {
  const attribute = propertyNameToAttribute(name);
  if (value === undefined || value === null || value === false) element.removeAttribute(attribute);
  else element.setAttribute(attribute, value === true ? '' : String(value));
}
