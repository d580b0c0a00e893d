import '../../kernel/theme/index.css';

/** Reads the number of matches to screen reader users. */
export function makeLiveRegion(idSuffix: string): HTMLElement {
  const region = document.createElement('div');
  region.id = `kx-listbox-live-${idSuffix}`;
  region.className = 'kx-helper-hidden-accessible kx-listbox-liveregion';
  region.ariaLive = 'polite';
  return region;
}
