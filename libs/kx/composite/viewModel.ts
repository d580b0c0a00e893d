import type { PropertyChange } from '../elements/propertyChange.ts';
import { untracked } from '../observable/index.ts';

/** Optional methods that a composite calls on its view model. The view can use all other members too. */
export interface ViewModel<Properties extends object = object> {
  /** The view is rendered after the returned promise has resolved. */
  activated?(context: ViewModelContext<Properties>): unknown;
  /**
   * Called when the element is in the document and its view is rendered. The first call comes before the view is bound.
   */
  connected?(context: ViewModelContext<Properties>): void;
  disconnected?(context: ViewModelContext<Properties>): void;
  /** Called when the application or this view model has changed a property. */
  propertyChanged?(change: ViewModelPropertyChange): void;
}

export interface ViewModelPropertyChange extends PropertyChange {
  readonly property: string;
}

/** Information that a view model receives about its element. */
export class ViewModelContext<Properties extends object = object> {
  /** The element's ID, or a generated one. */
  readonly uniqueId: string;

  constructor(
    readonly element: HTMLElement,
    /** Computations that read a property follow it. Writing a property fires a change event. */
    readonly properties: Properties,
    /** Number of nodes that the application put into each slot. */
    readonly slotCounts: Readonly<Record<string, number>>,
    readonly unique: string,
  ) {
    this.uniqueId = element.id || unique;
  }

  get props(): Promise<Properties> {
    return Promise.resolve(this.properties);
  }

  get slotNodeCounts(): Promise<Readonly<Record<string, number>>> {
    return Promise.resolve(this.slotCounts);
  }
}

/** Calls a method of a view model if it exists. Surrounding computations don't follow the values that it reads. */
export function invokeViewModelMethod(viewModel: object, name: string, parameters: readonly unknown[]): unknown {
  const method: unknown = Reflect.get(viewModel, name);
  return typeof method === 'function' ? untracked(() => Reflect.apply(method, viewModel, parameters)) : undefined;
}
