/*
 * Starts one binding for each bound attribute, then one for each listener, on the element at this
 * place's index in the scope.
 */
import { type AttributePlan, isViewElement } from './attributes.ts';
import { ElementListeners, ListenerBinding, type ListenerPlan } from './listeners.ts';
import { Place, PlanBinding, type Scope } from './place.ts';

/** An element whose attributes or events are bound. */
export class PlainElementPlace extends Place {
  constructor(
    node: Element,
    private readonly attributes: readonly AttributePlan[],
    private readonly listeners: readonly ListenerPlan[],
  ) {
    super(node);
  }

  override bind(scope: Scope): void {
    const element = scope.nodes[this.index];
    if (!isViewElement(element)) return;
    const { context } = scope;
    for (const attribute of this.attributes) scope.start(new PlanBinding(element, context, attribute));
    // An element with bound attributes alone needs no ElementListeners; otherwise its listener
    // bindings all share the one created below.
    if (this.listeners.length === 0) return;
    const listeners = new ElementListeners(element, context);
    scope.bindings.push(listeners);
    for (const listener of this.listeners) scope.start(new ListenerBinding(listeners, listener));
  }
}
