import { getElementState } from '../../elements/registry.ts';

/** Areas that show messages above the page do so in a layer with this class. */
export const layerClass = 'kx-messages-layer';

export function isFloating(message: Element): boolean {
  return message.closest(`.${layerClass}`) !== null;
}

/** Whether the page wrote a message into an area, which then opens it together with the others. */
export function isInline(message: Element): boolean {
  const area = message.closest('kx-messages');
  const slotMap = area && getElementState(area)?.getSlotMap();
  return message.parentElement === area || Object.values(slotMap ?? {}).some((nodes) => nodes.includes(message));
}
