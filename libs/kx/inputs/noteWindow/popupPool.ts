import { Popup } from '../../popup/element/popup.ts';
import { createWidget, getWidget, removeNode } from '../../widget/elementWidgets.ts';

const poolId = '__kx_messaging_popup_pool';

/**
 * Open popups are moved out of the pool to their layers, and return when they close. So every popup in the pool is
 * free.
 */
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

/** Returns a popup from the pool that all form controls share. Opening the popup removes it from the pool. */
export function getNextFreePopup(): Popup {
  const element = findFreePopup();
  return (element && getWidget(element, Popup)) ?? createPopup();
}

/** Returns the element for the content of a pooled popup. */
export function getPopupContentNode({ element }: Popup): Element {
  return element.querySelector('.kx-messaging-popup-container') ?? element;
}

/** Called when a control that may have used a popup is removed. */
export function destroyFreePopup(): void {
  const element = findFreePopup();
  if (element) removeNode(element);
  const pool = document.getElementById(poolId);
  if (!pool?.hasChildNodes()) pool?.remove();
}
