import type { PropertyChange } from '../elements/propertyChange.ts';
import { untracked } from '../observable/index.ts';

/** What a composite asks of its view model, all of it optional. The view also reaches everything else in there. */
export interface ViewModel<Properties extends object = object> {
  /** The view waits for what this returns. */
  activated?(context: ViewModelContext<Properties>): unknown;
  /** The element came into the page with its view in place. The first time, this comes before the bindings. */
  connected?(context: ViewModelContext<Properties>): void;
  disconnected?(context: ViewModelContext<Properties>): void;
  /** A property got another value, from the page or from this view model. */
  propertyChanged?(change: ViewModelPropertyChange): void;
}

export interface ViewModelPropertyChange extends PropertyChange {
  readonly property: string;
}

/** What a view model gets to know of its element. */
export class ViewModelContext<Properties extends object = object> {
  /** The element's id, or one that no other element has. */
  readonly uniqueId: string;

  constructor(
    readonly element: HTMLElement,
    /** Reading a property follows it; writing one tells the page. */
    readonly properties: Properties,
    /** How many nodes the page put into each slot. */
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

/** Calls an operation of a view model if it has it. Computations around the call do not follow what it reads. */
export function invokeViewModelMethod(viewModel: object, name: string, parameters: readonly unknown[]): unknown {
  const method: unknown = Reflect.get(viewModel, name);
  return typeof method === 'function' ? untracked(() => Reflect.apply(method, viewModel, parameters)) : undefined;
}
