import { device } from 'vkcore';

/** On iOS, fixed elements slide away when the keyboard comes. So the sheet lies on the page for as long as that is up. */
export class KeyboardRoom {
  #scrollPosition: number | undefined;

  open(sheet: HTMLElement): void {
    if (!device.isIOS()) return;
    this.#scrollPosition = scrollY;
    const excess = (document.querySelector('#pageContent > main')?.clientHeight ?? 0) - innerHeight;
    if (excess > innerHeight) scrollTo(scrollX, excess);
    sheet.style.position = 'absolute';
    sheet.style.marginBlock = `${scrollY}px ${-scrollY}px`;
  }

  close(sheet: HTMLElement): void {
    if (this.#scrollPosition === undefined) return;
    sheet.style.position = '';
    sheet.style.marginBlock = '';
    scrollTo(scrollX, this.#scrollPosition);
    this.#scrollPosition = undefined;
  }
}
