import '../../controls/dialog/dialog.ts';
import '../../inputs/number/inputNumber.ts';
import { Context } from '../../kernel/busy/context.ts';

interface SizeQuestion {
  /** IDs of the dialog and its field. */
  readonly ids: readonly [dialog: string, field: string];
  readonly title: string;
  readonly hint: string;
  readonly apply: string;
  readonly cancel: string;
  /** Current size, in pixels. */
  readonly size: number;
}

/**
 * Asks the user for the size of a column, row or similar, in a dialog at the end of an element. Undefined if the user
 * cancels. Import this file only when the dialog is needed.
 */
export async function askForSize(container: Element, question: SizeQuestion): Promise<number | undefined> {
  const dialog = document.createElement('kx-dialog');
  const field = document.createElement('kx-input-number');
  const [apply, cancel] = [document.createElement('button'), document.createElement('button')];
  const body = document.createElement('div');
  for (const element of [dialog, field]) element.dataset.kxBindingProvider = 'none';
  [dialog.id, field.id] = question.ids;
  dialog.dialogTitle = question.title;
  Object.assign(field, { labelHint: question.hint, min: 1, step: 1, value: Math.round(question.size) });
  // No hint about valid sizes: the error message says the same.
  field.displayOptions = { validatorHint: 'none' };
  // A hint in a popup would cover the title.
  field.userAssistanceDensity = 'reflow';
  body.slot = 'body';
  body.append(field);
  apply.textContent = question.apply;
  apply.className = 'vkm-button';
  cancel.textContent = question.cancel;
  cancel.className = 'vkm-button vkm-button-outline';
  for (const button of [cancel, apply]) {
    button.type = 'button';
    button.slot = 'footer';
  }
  dialog.append(body, cancel, apply);
  container.append(dialog);
  await Context.getContext(dialog).getBusyContext().whenReady();
  if (!dialog.isConnected) return undefined;
  return new Promise((resolve) => {
    let chosen: number | undefined;
    const close = () => void dialog.close();
    cancel.addEventListener('click', close);
    apply.addEventListener('click', async () => {
      // The field shows the error itself.
      if ((await field.validate()) !== 'valid') {
        field.focus();
        return;
      }
      const value = Number(field.value);
      if (value > 0) chosen = value;
      close();
    });
    field.addEventListener('keydown', ({ key }) => {
      if (key !== 'Enter') return;
      // The field applies the typed value when it loses the focus.
      apply.focus();
      apply.click();
    });
    // Typing replaces the current size.
    dialog.addEventListener('kxOpen', () => field.querySelector('input')?.select());
    dialog.addEventListener('kxClose', () => {
      dialog.remove();
      resolve(chosen);
    });
    dialog.open();
  });
}
