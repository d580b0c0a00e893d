import { Context } from '../kernel/busy/context.ts';
import { Logger } from '../kernel/logger.ts';
import { isValidCustomElementName } from './elementNames.ts';
import type { TrackChildren } from './metadata.ts';
import { getElementState } from './registry.ts';

const warningInterval = 20_000;

/**
 * Returns the custom elements directly inside this one. With "nearestCustomElement", also includes those inside plain
 * elements.
 */
export function collectTrackedChildren(parent: Element, option: TrackChildren): readonly Element[] {
  if (option === 'none') return [];
  return [...parent.children].flatMap((child) => {
    if (isValidCustomElementName(child.localName)) return [child];
    return option === 'nearestCustomElement' ? collectTrackedChildren(child, option) : [];
  });
}

/** Waits until a child is created. Also ends if the page removes the child before that. */
export async function waitForCreatedChild(child: Element): Promise<void> {
  try {
    await getElementState(child)?.GetCreatedPromise();
  } catch (reason) {
    if (reason !== undefined) throw reason;
  }
}

/** Waits until the tag of a child is registered and the child is created. */
export async function waitForDefinedChild(parent: Element, child: Element): Promise<void> {
  const name = child.localName;
  if (!customElements.get(name)) await waitForDefinition(parent, name);
  // Needed even if the tag is registered: virtual-DOM components start their creation one microtask after entering the
  // page.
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
