import type { DOMUtil } from '../dom/domUtil.ts';

/** Shows a picture over the whole page. `opener` is an element of the window, which takes the focus back. */
export function openImageViewer(util: DOMUtil, opener: HTMLElement, address: string, title: string): void {
  const viewer = util.createElement('dialog', ['image-preview-wrapper']);
  viewer.ariaLabel = title;
  const header = util.createDiv(['image-preview-header']);
  const close = util.createIconButton({
    css: ['image-preview-close'],
    icon: util.getIcon('close'),
    iconCss: ['image-preview-close-icon'],
    title: util.translations.imageViewerClose,
  });
  close.addEventListener('click', () => viewer.close());
  header.append(util.createDiv(['image-preview-title'], title), close);
  viewer.append(header, util.createImage(address, ['image-preview'], title));
  viewer.addEventListener('close', () => viewer.remove());
  // The colours of the window hold only inside it.
  const root = opener.closest(`.${util.cssClass('wrapper')}`) ?? document.body;
  root.append(viewer);
  viewer.showModal();
}
