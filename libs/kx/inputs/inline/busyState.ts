import { Context } from '../../kernel/busy/context.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';

/** Marks the page as busy while a part of a control's assistance opens or closes. */
export function addBusyState(control: AssistedControl, what: string): () => void {
  const root = control._getRootElement();
  const description = () => `The page is waiting for ${what} ${root.id && `for "${root.id}" `}to open/close`;
  return Context.getContext(root).getBusyContext().addBusyState({ description });
}
