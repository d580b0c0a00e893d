import { Context } from '../kernel/busy/context.ts';
import { Logger } from '../kernel/logger.ts';
import { isValidCustomElementName } from './elementNames.ts';
import type { TrackChildren } from './metadata.ts';
import { getElementState } from './registry.ts';

const warningInterval = 20_000;

/** The custom elements right below this one or, with "nearestCustomElement", below plain elements too. */
export function collectTrackedChildren(parent: Element, option: TrackChildren): readonly Element[] {
  if (option === 'none') return [];
  return [...parent.children].flatMap((child) => {
    if (isValidCustomElementName(child.localName)) return [child];
    return option === 'nearestCustomElement' ? collectTrackedChildren(child, option) : [];
  });
}

/** Waits until a child is created, or until its bindings ended before that: then the page took it away again. */
export async function waitForCreatedChild(child: Element): Promise<void> {
  try {
    await getElementState(child)?.GetCreatedPromise();
  } catch (reason) {
    if (reason !== undefined) throw reason;
  }
}

/** The same, however late the tag of the child is registered. */
export async function waitForDefinedChild(parent: Element, child: Element): Promise<void> {
  const name = child.localName;
  if (!customElements.get(name)) await waitForDefinition(parent, name);
  // Even of a known tag: components on the virtual DOM only begin in the microtask after they came into the page.
  await customElements.whenDefined(name);
  await waitForCreatedChild(child);
}

async function waitForDefinition(parent: Element, name: string): Promise<void> {
  const description = `Waiting for element ${name} to be defined.`;
  const resolveBusyState = Context.getContext(parent).getBusyContext().addBusyState({ description });
  const timer = setInterval(() => Logger.warn(description), warningInterval);
  try {
    await customElements.whenDefined(name);
  } catch (error) {
    throw new Error(`Error defining element ${name} : ${error}`, { cause: error });
  } finally {
    clearInterval(timer);
    resolveBusyState();
  }
}
