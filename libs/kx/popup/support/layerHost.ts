import { getUniqueId } from '../../elements/uniqueId.ts';
import { backButton, layerHost } from '../../vdom/hooks.ts';
import { registerBackHandler } from '../componentLayers.ts';
import { findDefaultLayer } from '../layerMark.ts';
import { PopupService } from '../service.ts';

const rootHostId = '__root_layer_host';

/** IDs for the layer hosts of elements. An element keeps its ID when the host is removed. */
const hostIds = new WeakMap<Element, string>();

/**
 * Returns the element beside which a component shows its popups. Components can choose another element than their own.
 */
function anchorOf(element: Element): Element {
  const reference = 'anchorRef' in element ? element.anchorRef : undefined;
  const anchor = typeof reference === 'object' && reference && 'current' in reference ? reference.current : undefined;
  return anchor instanceof Element ? anchor : element;
}

function createHost(id: string): HTMLElement {
  const host = document.createElement('div');
  host.id = id;
  // Components set the properties of the elements that they show here. These elements must not wait for the
  // application's bindings.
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
 * Returns the element in which a component shows its popups. All components share one, except those inside a popup.
 * Their host is above that popup, and closes with it.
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

layerHost.provide(getLayerHost);
backButton.provide(registerBackHandler);
