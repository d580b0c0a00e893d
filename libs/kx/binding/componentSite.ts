/*
 * Binds a custom element, its listeners and then the sites inside it. If the tag isn't registered
 * yet, only its attribute plans are applied, and the rest follows on registration unless the
 * bindings have ended by then. The plan for a tag is made once and reused for later copies. Inner
 * sites come after the element's own properties, because they receive a context extended with the
 * values it provides. The binding provider is told at the start and at the end, so that a host
 * that tracks its children can wait.
 */
import { getElementState } from '../elements/registry.ts';
import { type AttributePlan, isViewElement } from './attributes.ts';
import { type Binding, BindingSite, PlanBinding, Scope } from './bindingSite.ts';
import { type ComponentPlan, planComponent, providedIn } from './componentPlan.ts';
import { attachScope, extendBindingContext } from './context.ts';
import { ElementListeners, ListenerBinding } from './listeners.ts';
import { ElementProvidedValues } from './providedValues.ts';
import { DataBindingProvider } from './provider.ts';
import { type Component, WritebackSetter } from './writebackSetter.ts';

const provider = DataBindingProvider.getInstance();

/**
 * Registered elements without these methods still get their listeners and inner bindings, but no
 * property bindings.
 */
function isComponent(element: Element): element is Component {
  return 'setProperty' in element && 'setProperties' in element;
}

/** Placeholder for the bindings of an element whose tag isn't registered yet. */
class PendingBinding implements Binding {
  isDisposed = false;

  constructor(readonly target: Element) {}

  /**
   * A whenDefined promise can't be cancelled, so its callback checks this flag instead.
   */
  dispose(): void {
    this.isDisposed = true;
  }
}

/** An element with a component behind it, and all bindings inside it. */
export class ComponentSite extends BindingSite {
  readonly #localName: string;
  #plan: ComponentPlan | undefined;

  constructor(
    node: Element,
    private readonly expressions: ReadonlyMap<string, string>,
    private readonly attributes: readonly AttributePlan[],
    inner: readonly BindingSite[],
  ) {
    super(node, inner);
    this.#localName = node.localName;
  }

  override bind(scope: Scope): void {
    const element = scope.nodes[this.index];
    if (!isViewElement(element)) return;
    // The state records which classes the page has set, so it must exist before class bindings are applied.
    getElementState(element);
    for (const attribute of this.attributes) scope.start(new PlanBinding(element, scope.context, attribute));
    if (customElements.get(this.#localName)) {
      this.#bindElement(element, scope);
      return;
    }
    const pendingBinding = new PendingBinding(element);
    // Ending the view's bindings disposes of this placeholder too, so a view removed before the
    // registration is never bound afterwards.
    scope.bindings.push(pendingBinding);
    // Runs after bind has returned. Until then, the sites inside the element stay unbound as well.
    void customElements.whenDefined(this.#localName).then(() => {
      if (!pendingBinding.isDisposed) this.#bindElement(element, scope);
    });
  }

  #bindElement(element: Element, scope: Scope): void {
    // Can't be planned earlier, because the metadata comes with the registration of the tag.
    this.#plan ??= planComponent(this.#localName, this.expressions);
    const { properties, listeners, providing, consuming } = this.#plan;
    const { context, host } = scope;
    // Must precede the inner bindings, so that the host already counts this element as pending.
    // The second argument tells whether it is a direct child of the host.
    const reportBindingsApplied = provider.__RegisterBindingAppliedPromiseForChildren(
      host,
      element.parentNode === host,
    );
    const state = getElementState(element);
    state?.beginApplyingBindings();
    const providedValues = providing.length > 0 ? new ElementProvidedValues(element, providing) : undefined;
    if (state && isComponent(element)) {
      const setter = new WritebackSetter(element, context, providedValues, consuming);
      scope.bindings.push(setter);
      for (const { name } of providing) setter.provideProperty(name);
      for (const property of properties) setter.setupPropertyBinding(property);
    }
    if (listeners.length > 0) {
      const elementListeners = new ElementListeners(element, context);
      scope.bindings.push(elementListeners);
      for (const listener of listeners) scope.start(new ListenerBinding(elementListeners, listener));
    }
    // If the element doesn't track its children, the inner scope gets no host at all, not the
    // outer one. Elements deeper inside then aren't registered with a host further out.
    const isTracking = state !== undefined && state.getTrackChildrenOption() !== 'none';
    const innerScope = new Scope(
      scope.nodes,
      providedValues
        ? extendBindingContext(context, { $provided: providedValues.combineWith(providedIn(context)) })
        : context,
      scope.bindings,
      isTracking ? element : undefined,
    );
    // Attached before the inner sites are bound, because components among them attach scopes of
    // their own.
    attachScope(element, innerScope);
    for (const site of this.inner) site.bind(innerScope);
    provider.__NotifyBindingsApplied(element);
    reportBindingsApplied?.();
  }
}
