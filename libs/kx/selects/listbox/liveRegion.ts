import '../../kernel/theme/index.css';

/** Creates a live region in which screen readers announce the number of matches. */
export function makeLiveRegion(idSuffix: string): HTMLElement {
  const region = document.createElement('div');
  region.id = `kx-listbox-live-${idSuffix}`;
  region.className = 'kx-helper-hidden-accessible kx-listbox-liveregion';
  region.ariaLive = 'polite';
  return region;
}
