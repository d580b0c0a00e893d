import { BridgedElement } from '../../elements/bridgedElement.ts';
import { getUniqueId } from '../../elements/uniqueId.ts';
import { Logger } from '../../kernel/logger.ts';
import { removeIdReference } from '../../widget/idReferences.ts';
import '../label/label.ts';

const watchedEvents = ['helpHintsChanged', 'requiredChanged', 'userAssistanceDensityChanged'];

function warnOfMissingLabel(field: BridgedElement): void {
  const labelledBy = field.getProperty('labelledBy');
  if (typeof labelledBy !== 'string' || !labelledBy || document.getElementById(labelledBy)) return;
  Logger.error(
    `The kx-form-layout descendent component with id ${field.id} has both label-hint and labelled-by. Remove labelled-by="${labelledBy}" since no matching element was found in the document, and a label will be created using the label-hint.`,
  );
}

/**
 * Creates a field's label, if the field leaves that to the form. The label is removed when the signal is aborted.
 * Undefined for fields that show their own label, or have none.
 */
function makeFieldLabel(field: Element, signal: AbortSignal): HTMLElement | undefined {
  if (!(field instanceof BridgedElement) || !field.getProperty('labelHint')) return undefined;
  if (field.getProperty('labelEdge') !== 'provided') return undefined;
  field.id ||= getUniqueId();
  warnOfMissingLabel(field);
  const label = document.createElement('kx-label');
  const hint = document.createElement('span');
  hint.id = `${field.id}|hint`;
  label.id = `${field.id}-labelled-by`;
  label.setAttribute('for', field.id);
  label.setAttribute('data-kx-binding-provider', 'none');
  label.setAttribute('data-kx-internal', '');
  hint.textContent = String(field.getProperty('labelHint'));
  label.append(hint);
  const updateLabel = () => {
    // In other densities, the field itself shows its help, and whether it's required.
    const showsAssistance = field.getProperty('userAssistanceDensity') === 'compact';
    const help = (showsAssistance && field.getProperty('helpHints')) || { definition: '', source: '' };
    if (label instanceof BridgedElement) {
      label.setProperties({ showRequired: showsAssistance && field.getProperty('required') === true, help });
    }
  };
  for (const type of watchedEvents) field.addEventListener(type, updateLabel, { signal });
  updateLabel();
  signal.addEventListener('abort', () => {
    label.remove();
    // The label has added its ID to this attribute.
    removeIdReference(field, 'labelled-by', label.id);
  });
  return label;
}

/** Controllers that remove a field's label when the field moves to another cell. */
const labellings = new WeakMap<Element, AbortController>();

/**
 * Adds a label before a field in its cell, and updates or removes it when the field's properties change. Ends when the
 * field moves to another cell.
 */
export function labelField(cell: HTMLElement, field: Element): void {
  labellings.get(field)?.abort();
  const labelling = new AbortController();
  const { signal } = labelling;
  labellings.set(field, labelling);
  let labelController = new AbortController();
  const replaceLabel = () => {
    labelController.abort();
    labelController = new AbortController();
    const label = makeFieldLabel(field, labelController.signal);
    cell.classList.toggle('kx-formlayout-no-label-flex-item', !label);
    if (label) cell.prepend(label);
  };
  for (const type of ['labelEdgeChanged', 'labelHintChanged']) field.addEventListener(type, replaceLabel, { signal });
  signal.addEventListener('abort', () => labelController.abort());
  replaceLabel();
}
