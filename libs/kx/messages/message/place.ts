import { getElementState } from '../../elements/registry.ts';

/** Class of the layer in which areas show messages above the page. */
export const layerClass = 'kx-messages-layer';

export function isFloating(message: Element): boolean {
  return message.closest(`.${layerClass}`) !== null;
}

/** Whether the message is in the markup of an area, which then opens all its messages together. */
export function isInline(message: Element): boolean {
  const area = message.closest('kx-messages');
  const slotMap = area && getElementState(area)?.getSlotMap();
  return message.parentElement === area || Object.values(slotMap ?? {}).some((nodes) => nodes.includes(message));
}
