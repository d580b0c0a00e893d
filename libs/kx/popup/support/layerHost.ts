import { getUniqueId } from '../../elements/uniqueId.ts';
import { backButton, layerHost } from '../../vdom/hooks.ts';
import { followBack } from '../componentLayers.ts';
import { findDefaultLayer } from '../layerMark.ts';
import { PopupService } from '../service.ts';

const rootHostId = '__root_layer_host';

/** The id for the host of an element's layers, for as long as the element lives. */
const hostIds = new WeakMap<Element, string>();

/** Components can be told to show their popups beside another element than their own. */
function anchorOf(element: Element): Element {
  const reference = 'anchorRef' in element ? element.anchorRef : undefined;
  const anchor = typeof reference === 'object' && reference && 'current' in reference ? reference.current : undefined;
  return anchor instanceof Element ? anchor : element;
}

function createHost(id: string): HTMLElement {
  const host = document.createElement('div');
  host.id = id;
  // Elements that components show in here have their properties from them, and wait for no bindings of the page.
  host.dataset.kxBindingProvider = 'vdom';
  return host;
}

function openNestedHost(id: string, launcher: Element): HTMLElement {
  const popup = createHost(id);
  document.body.append(popup);
  PopupService.getInstance().open({
    popup,
    launcher,
    layerSelectors: 'kx-v-layer-host-layer',
    events: {
      close() {
        PopupService.getInstance().close({ popup });
        popup.remove();
      },
    },
  });
  return popup;
}

function getRootHost(): HTMLElement {
  const existing = document.getElementById(rootHostId);
  if (existing) return existing;
  const host = createHost(rootHostId);
  host.className = 'kx-root-layer-host';
  const container = findDefaultLayer();
  if (container) container.after(host);
  else document.body.prepend(host);
  return host;
}

/**
 * The element in which the component of an element shows its popups: one for the whole page or, inside a popup, one that
 * lies above that popup and closes with it.
 */
export function getLayerHost(element: Element): HTMLElement {
  const id = hostIds.get(element) ?? `__v_layer_host_${getUniqueId()}`;
  hostIds.set(element, id);
  const existing = document.getElementById(id);
  if (existing) return existing;
  const anchor = anchorOf(element);
  const container = findDefaultLayer();
  const isInPopup = container?.contains(element) || container?.contains(anchor);
  return isInPopup ? openNestedHost(id, anchor) : getRootHost();
}

layerHost.fill(getLayerHost);
backButton.fill(followBack);
