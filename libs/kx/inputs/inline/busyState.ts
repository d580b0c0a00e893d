import { Context } from '../../kernel/busy/context.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';

/** Makes callers wait that ask whether the page is ready, while something of a control's assistance comes or goes. */
export function addBusyState(control: AssistedControl, what: string): () => void {
  const root = control._getRootElement();
  const description = () => `The page is waiting for ${what} ${root.id && `for "${root.id}" `}to open/close`;
  return Context.getContext(root).getBusyContext().addBusyState({ description });
}
