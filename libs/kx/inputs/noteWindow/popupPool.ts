import { Popup } from '../../popup/element/popup.ts';
import { createWidget, getWidget, removeNode } from '../../widget/elementWidgets.ts';

const poolId = '__kx_messaging_popup_pool';

/** Open popups are in their layers, and come back when they close. So all that are in the pool are free. */
function findFreePopup(): Element | null {
  return document.querySelector(`#${poolId} > .kx-messaging-popup`);
}

function getPool(): HTMLElement {
  const existing = document.getElementById(poolId);
  if (existing) return existing;
  const pool = document.createElement('div');
  pool.id = poolId;
  pool.role = 'presentation';
  document.body.append(pool);
  return pool;
}

function createPopup(): Popup {
  const content = document.createElement('div');
  content.className = 'kx-messaging-popup-container';
  const element = document.createElement('div');
  element.className = 'kx-messaging-popup';
  element.append(content);
  getPool().append(element);
  return createWidget(Popup, element, { initialFocus: 'none', tail: 'simple', modality: 'modeless' });
}

/** All form controls of the page share a few popups. One is taken by opening it. */
export function getNextFreePopup(): Popup {
  const element = findFreePopup();
  return (element && getWidget(element, Popup)) ?? createPopup();
}

/** The element that the content of such a popup goes into. */
export function getPopupContentNode({ element }: Popup): Element {
  return element.querySelector('.kx-messaging-popup-container') ?? element;
}

/** Called when a control goes that may have needed one. */
export function destroyFreePopup(): void {
  const element = findFreePopup();
  if (element) removeNode(element);
  const pool = document.getElementById(poolId);
  if (!pool?.hasChildNodes()) pool?.remove();
}
