import { Context } from '../../kernel/busy/context.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';

/** Has those wait who ask whether the page is ready, while something of a control's assistance comes or goes. */
export function addBusyState(control: AssistedControl, what: string, change = 'open/close'): () => void {
  const root = control._getRootElement();
  const description = () => `The page is waiting for ${what} ${root.id && `for "${root.id}" `}to ${change}`;
  return Context.getContext(root).getBusyContext().addBusyState({ description });
}
