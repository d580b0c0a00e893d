import { AgentUtils } from '../../kernel/agent.ts';
import type { AcceptList } from './accept.ts';

export interface PickOptions {
  readonly accept?: AcceptList;
  /** The camera that a phone opens instead of its files: "user", "environment", "implementation" or "none". */
  readonly capture?: string | null | undefined;
  readonly selectionMode?: 'multiple' | 'single' | undefined;
}

/**
 * Input of the last file dialog. Some browsers don't report when the user cancels the dialog, so the input of a
 * canceled dialog may still be here.
 */
let currentInput: HTMLInputElement | undefined;

function removeInput(): void {
  currentInput?.remove();
  currentInput = undefined;
}

/**
 * Lets the user select files of the device. Must be called while a click or a key is being handled, or the browser
 * blocks the dialog.
 */
export function pickFiles(
  callback: (files: FileList) => void,
  { accept, capture, selectionMode }: PickOptions = {},
): void {
  removeInput();
  const input = document.createElement('input');
  currentInput = input;
  input.type = 'file';
  if (capture && capture !== 'none') input.setAttribute('capture', capture);
  if (accept?.length) input.accept = accept.join(',');
  input.multiple = selectionMode === 'multiple';
  input.hidden = true;
  // On iOS, an input outside the document doesn't report its files.
  if (AgentUtils.getAgentInfo().os === AgentUtils.OS.IOS) document.body.append(input);
  input.addEventListener('change', () => {
    const { files } = input;
    removeInput();
    if (files?.length) callback(files);
  });
  input.addEventListener('cancel', removeInput);
  input.click();
}
