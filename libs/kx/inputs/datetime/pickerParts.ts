/** Parts of pickers that a page can ask for by name. Each name is the class of the part. */
const subIds = [
  'kx-datepicker-prev-icon',
  'kx-datepicker-next-icon',
  'kx-datepicker-month',
  'kx-datepicker-year',
  'kx-datepicker-current',
  'kx-timepicker-cancel-button',
  'kx-timepicker-ok-button',
  'kx-timepicker-hour',
  'kx-timepicker-minute',
  'kx-timepicker-meridian',
  'kx-timepicker-now',
  'kx-datepicker-content',
  'kx-timepicker-content',
];

export function findBySubId(picker: Element, subId: string): Element | null {
  return subIds.includes(subId) ? picker.querySelector(`.${subId}`) : null;
}

/** Undefined for a part that is there several times, as the months of a calendar may be. */
export function subIdOf(picker: Element, node: Node): string | undefined {
  if (node === picker) return 'kx-datepicker-content';
  return subIds.find((subId) => {
    const [part, ...others] = picker.querySelectorAll(`.${subId}`);
    return others.length === 0 && part?.contains(node);
  });
}
