import '../../controls/dialog/dialog.ts';
import '../../inputs/number/inputNumber.ts';
import { Context } from '../../kernel/busy/context.ts';

interface SizeQuestion {
  /** Of the dialog and its field. */
  readonly ids: readonly [dialog: string, field: string];
  readonly title: string;
  readonly hint: string;
  readonly apply: string;
  readonly cancel: string;
  /** In pixels. */
  readonly size: number;
}

/**
 * Asks for the size of a column, row or the like, in a dialog at the end of an element. Undefined when the user has not given any. Load this file only when somebody wants to say one.
 */
export async function askForSize(place: Element, question: SizeQuestion): Promise<number | undefined> {
  const dialog = document.createElement('kx-dialog');
  const field = document.createElement('kx-input-number');
  const [apply, cancel] = [document.createElement('button'), document.createElement('button')];
  const body = document.createElement('div');
  for (const element of [dialog, field]) element.dataset.kxBindingProvider = 'none';
  [dialog.id, field.id] = question.ids;
  dialog.dialogTitle = question.title;
  Object.assign(field, { labelHint: question.hint, min: 1, step: 1, value: Math.round(question.size) });
  // The message below a wrong size says the same.
  field.displayOptions = { validatorHint: 'none' };
  // A hint in a window of its own would cover the title.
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
  place.append(dialog);
  await Context.getContext(dialog).getBusyContext().whenReady();
  if (!dialog.isConnected) return undefined;
  return new Promise((resolve) => {
    let chosen: number | undefined;
    const close = () => void dialog.close();
    cancel.addEventListener('click', close);
    apply.addEventListener('click', async () => {
      // The field says what is wrong with it.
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
      // The field takes over what was written when it is left.
      apply.focus();
      apply.click();
    });
    // What is typed takes the place of the size that was.
    dialog.addEventListener('kxOpen', () => field.querySelector('input')?.select());
    dialog.addEventListener('kxClose', () => {
      dialog.remove();
      resolve(chosen);
    });
    dialog.open();
  });
}
