import { AgentUtils } from '../../kernel/agent.ts';
import type { AcceptList } from './accept.ts';

export interface PickOptions {
  readonly accept?: AcceptList;
  /** The camera that a phone opens in place of its files: "user", "environment", "implementation" or "none". */
  readonly capture?: string | null | undefined;
  readonly selectionMode?: 'multiple' | 'single' | undefined;
}

/** Of the dialog that was opened last. A browser doesn't tell when the user leaves it without files. */
let current: HTMLInputElement | undefined;

function drop(): void {
  current?.remove();
  current = undefined;
}

/** Has the user choose files of the device. Call it while a press or a key is handled: browsers allow it only then. */
export function pickFiles(
  callback: (files: FileList) => void,
  { accept, capture, selectionMode }: PickOptions = {},
): void {
  drop();
  const input = document.createElement('input');
  current = input;
  input.type = 'file';
  if (capture && capture !== 'none') input.setAttribute('capture', capture);
  if (accept?.length) input.accept = accept.join(',');
  input.multiple = selectionMode === 'multiple';
  input.hidden = true;
  // There, an input outside of the page never tells of its files.
  if (AgentUtils.getAgentInfo().os === AgentUtils.OS.IOS) document.body.append(input);
  input.addEventListener('change', () => {
    const { files } = input;
    drop();
    if (files?.length) callback(files);
  });
  input.addEventListener('cancel', drop);
  input.click();
}
