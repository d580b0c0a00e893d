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

/** Waits until a child is created, however late its tag is registered. */
export async function waitForDefinedChild(parent: Element, child: Element): Promise<void> {
  const name = child.localName;
  if (!customElements.get(name)) await waitForDefinition(parent, name);
  await getElementState(child)?.GetCreatedPromise();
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
