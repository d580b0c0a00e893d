import type { BaseOptions, ComponentEvent, Peer } from '../component/contract.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { associate, type FoundPeer, findPeer } from './associations.ts';
import type { BaseEvent } from './baseEvent.ts';

/** What an event manager asks its component. */
export interface ManagedComponent extends Displayable {
  getOptions(): BaseOptions;
  /** Whether the application has a menu for it. */
  hasContextMenu?(): boolean;
}

/** Callers take a source of the kind that their own components are. */
export type EventCallback = { of(event: ComponentEvent, source?: Displayable): void }['of'];

const TOOLTIP_DISPLAYED = 'tooltipDisplayed';

/** What managers note on an event of the page, for those further out that handle it after them. */
const notes = new WeakMap<Event, Map<string, unknown>>();

/** Knows which item of its component each node stands for, and speaks for the component. */
export abstract class PeerManager<Component extends ManagedComponent = ManagedComponent> {
  readonly #context: Context;
  readonly #callback: EventCallback | undefined;
  readonly #component: Component | undefined;

  constructor(context: Context, callback?: EventCallback, component?: Component) {
    this.#context = context;
    this.#callback = callback;
    this.#component = component;
  }

  /** Keeps an event for the drawing: neither the browser nor anybody further out acts on it. */
  static consumeEvent(event: BaseEvent | undefined): void {
    event?.preventDefault();
    event?.stopPropagation();
  }

  getCtx(): Context {
    return this.#context;
  }

  getComponent(): Component | undefined {
    return this.#component;
  }

  /** Of several peers of one node the first one counts. Replaced are those of other managers as well. */
  associate(node: Displayable | undefined, peer: Peer | undefined, isReplacing = false): void {
    if (node) associate(this, node, peer, isReplacing);
  }

  /** The item that the node belongs to, itself or as a part of a larger one. */
  GetLogicalObject(node: Displayable | undefined, isThisNodeOnly = false): Peer | undefined {
    return this.GetLogicalObjectAndDisplayable(node, isThisNodeOnly).logicalObject;
  }

  GetLogicalObjectAndDisplayable(node: Displayable | undefined, isThisNodeOnly = false): FoundPeer {
    return findPeer(this, node, isThisNodeOnly);
  }

  FireEvent(event: ComponentEvent, source?: Displayable): void {
    this.#callback?.(event, source);
  }

  /** Calls the listeners of the drawing itself. */
  DispatchElementEvent(type: string, detail?: unknown): void {
    this.#context.getSvgDocument().dispatchEvent(new CustomEvent(type, { detail }));
  }

  GetEventInfo(event: BaseEvent | undefined, key: string): unknown {
    return event && notes.get(event.getNativeEvent())?.get(this.#noteKey(event, key));
  }

  SetEventInfo(event: BaseEvent | undefined, key: string, value: unknown): void {
    if (!event) return;
    const own = notes.get(event.getNativeEvent()) ?? new Map<string, unknown>();
    notes.set(event.getNativeEvent(), own.set(this.#noteKey(event, key), value));
  }

  /** Whether it counts only as long as the event is handled under the same type. */
  StoreInfoByEventType(key: string): boolean {
    return key !== TOOLTIP_DISPLAYED;
  }

  #noteKey(event: BaseEvent, key: string): string {
    return this.StoreInfoByEventType(key) ? `${event.type}/${key}` : key;
  }
}
