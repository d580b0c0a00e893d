import '../../controls/dialog/dialog.ts';
import '../../inputs/number/inputNumber.ts';
import { Context } from '../../kernel/busy/context.ts';
import type { TableHost } from '../host.ts';

/** Asks for the width of a column. Loaded only when somebody wants to say one. */
export async function askForWidth({ root, id, translate, columns }: TableHost, column: number, width: number) {
  const dialog = document.createElement('kx-dialog');
  const field = document.createElement('kx-input-number');
  const [apply, cancel] = [document.createElement('button'), document.createElement('button')];
  const body = document.createElement('div');
  const footer = document.createElement('div');
  for (const element of [dialog, field]) element.dataset.kxBindingProvider = 'none';
  dialog.dialogTitle = columns.at(column)?.headerText ?? translate('labelResizeColumn');
  field.id = `${id}_resize_column_width_input`;
  Object.assign(field, { labelHint: translate('labelColumnWidth'), min: 1, step: 1, value: Math.round(width) });
  body.slot = 'body';
  body.append(field);
  footer.slot = 'footer';
  apply.textContent = translate('labelApply');
  apply.className = 'vkm-button';
  cancel.textContent = translate('labelCancel');
  cancel.className = 'vkm-button vkm-button-outline';
  for (const button of [cancel, apply]) button.type = 'button';
  footer.append(cancel, apply);
  dialog.append(body, footer);
  root.append(dialog);
  await Context.getContext(dialog).getBusyContext().whenReady();
  return new Promise<number | undefined>((resolve) => {
    let chosen: number | undefined;
    const close = () => void dialog.close();
    cancel.addEventListener('click', close);
    apply.addEventListener('click', () => {
      const value = Number(field.value);
      // What is no width changes nothing.
      if (Number.isFinite(value) && value > 0) chosen = value;
      close();
    });
    dialog.addEventListener('kxClose', () => {
      dialog.remove();
      resolve(chosen);
    });
    dialog.open();
  });
}
