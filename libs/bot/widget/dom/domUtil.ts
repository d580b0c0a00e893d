import type { IconName, LinkHandler, MergedSettings } from '../../sdk/settings.ts';
import { type ChatStrings, englishStrings } from '../../sdk/strings.ts';
import { contentAddress, frameAddress, linkAddress } from './addresses.ts';
import { type BuiltInIcon, builtInIcon, isSVG } from './icons.ts';
import { cleanDrawing, cleanMarkup } from './markup.ts';
import { getPlayerAddress, getYouTubeID } from './videos.ts';

interface LinkSettings {
  readonly linkHandler?: LinkHandler | undefined;
  readonly openLinksInNewWindow?: boolean | undefined;
}

const windowFeatures = 'height=450px,width=800px,menubar,toolbar,personalbar,status,resizable,noopener,noreferrer';

function openWindow(this: HTMLAnchorElement, event: Event): void {
  event.preventDefault();
  event.stopPropagation();
  window.open(this.href, '', windowFeatures);
}

/**
 * Makes a link open as configured by the host. By default, it opens in a new window, so that it doesn't replace the
 * page.
 */
function setLinkTarget(link: HTMLAnchorElement, { linkHandler, openLinksInNewWindow }: LinkSettings): void {
  link.rel = 'noreferrer noopener';
  link.target = linkHandler?.target ?? '_blank';
  if (linkHandler?.onclick) link.addEventListener('click', linkHandler.onclick);
  else if (!linkHandler?.target && openLinksInNewWindow) link.addEventListener('click', openWindow);
}

const addressCharacters = '[-\\w+&@#/%?=~|!:,.;]*[-\\w+&@#/%=~|]';
/** The last character can't be punctuation that belongs to the sentence, such as a period. */
const addressPattern = new RegExp(
  `\\bhttps?://${addressCharacters}|(?<![-\\w+&@#/%?=~|!:,.;])www\\.${addressCharacters}`,
  'gi',
);

function* textsOutsideLinks(root: Node): Generator<Text> {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) =>
    node instanceof HTMLAnchorElement ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT,
  );
  while (walker.nextNode()) if (walker.currentNode instanceof Text) yield walker.currentNode;
}

/** Replaces each address in the texts below a node with the result of `create`. Existing links don't change. */
function replaceAddresses(root: Node, create: (address: string) => Node): void {
  for (const text of [...textsOutsideLinks(root)]) {
    const nodes: (Node | string)[] = [];
    let end = 0;
    for (const { 0: address, index } of text.data.matchAll(addressPattern)) {
      nodes.push(text.data.slice(end, index), create(address));
      end = index + address.length;
    }
    if (end > 0) text.replaceWith(...nodes, text.data.slice(end));
  }
}

type Tag = keyof HTMLElementTagNameMap;
type Classes = readonly string[];

export interface ImageIconOptions {
  /** SVG markup, or the address of an image. */
  readonly icon: string;
  /** Empty for a decorative icon. */
  readonly title?: string | undefined;
  readonly iconCss?: Classes;
}

export interface IconButtonOptions extends ImageIconOptions {
  readonly title: string;
  readonly css?: Classes;
}

export interface LinkifyOptions {
  /** Whether the text is HTML. */
  readonly emHTML?: boolean;
  /** Whether links to videos become players, if the settings allow it. */
  readonly emVideo?: boolean;
}

/**
 * Creates the elements of a chat window, and manages its timers and its listeners on the page. Class names are passed
 * without the window's prefix.
 */
export class DOMUtil {
  readonly settings: MergedSettings;
  /** Prefix of every class name. */
  readonly cssPrefix: string;
  /** Parsed SVG icons by their markup, because long conversations repeat the same few icons. */
  readonly #drawings = new Map<string, SVGElement>();
  #idCount = 0;
  readonly #timers = new Set<ReturnType<typeof setTimeout>>();
  readonly #end = new AbortController();
  #translations: ChatStrings;
  #locale: string;

  constructor(settings: MergedSettings) {
    this.settings = settings;
    this.cssPrefix = settings.name;
    this.#locale = settings.locale;
    this.#translations = settings.i18n[settings.locale] ?? englishStrings;
  }

  /** Language of the elements that are created from now on. */
  get locale(): string {
    return this.#locale;
  }

  get translations(): ChatStrings {
    return this.#translations;
  }

  /** Null means automatic detection. Until a language is detected, the window uses the configured one. */
  setLocale(translations: ChatStrings, locale: string | null): void {
    this.#translations = translations;
    this.#locale = locale ?? this.settings.locale;
  }

  /** Aborted when the window is destroyed. Pass it to all listeners on the page and the document. */
  get signal(): AbortSignal {
    return this.#end.signal;
  }

  /**
   * Runs a function after `time` milliseconds, unless the window is destroyed first. Returns a function that cancels
   * it.
   */
  after(time: number, run: () => void): () => void {
    if (this.signal.aborted) return () => {};
    const timer = setTimeout(() => {
      this.#timers.delete(timer);
      run();
    }, time);
    this.#timers.add(timer);
    return () => {
      clearTimeout(timer);
      this.#timers.delete(timer);
    };
  }

  destroy(): void {
    this.#end.abort();
    for (const timer of this.#timers) clearTimeout(timer);
    this.#timers.clear();
  }

  /** Creates an id for an element that another element refers to. */
  createId(name: string): string {
    this.#idCount += 1;
    return `${this.cssPrefix}-${name}-${this.#idCount}`;
  }

  cssClass(name: string): string {
    return `${this.cssPrefix}-${name}`;
  }

  addCSSClass(element: Element, ...names: Classes): void {
    if (names.length > 0) element.classList.add(...names.map((name) => this.cssClass(name)));
  }

  removeCSSClass(element: Element, ...names: Classes): void {
    element.classList.remove(...names.map((name) => this.cssClass(name)));
  }

  /** Creates an element. If it has a text, the text determines its direction. */
  createElement<Name extends Tag>(tag: Name, classes: Classes = [], text?: string): HTMLElementTagNameMap[Name] {
    const element = document.createElement(tag);
    this.addCSSClass(element, ...classes);
    if (text !== undefined) {
      element.dir = 'auto';
      element.textContent = text;
    }
    return element;
  }

  createDiv(classes?: Classes, text?: string): HTMLDivElement {
    return this.createElement('div', classes, text);
  }

  createButton(classes: Classes = []): HTMLButtonElement {
    const button = this.createElement('button', [...classes, 'flex']);
    button.type = 'button';
    return button;
  }

  createIconButton({ css = [], icon, title, iconCss = [] }: IconButtonOptions): HTMLButtonElement {
    const button = this.createButton(['icon', ...css]);
    button.title = title;
    button.append(this.createImageIcon({ icon, iconCss, title }));
    return button;
  }

  createImage(source: string | undefined, classes: Classes = [], description = ''): HTMLImageElement {
    const image = this.createElement('img', classes);
    image.alt = description;
    image.draggable = false;
    if (source) image.src = source;
    return image;
  }

  createImageIcon({ icon, title = '', iconCss = [] }: ImageIconOptions): HTMLElement | SVGElement {
    const drawing = this.#createDrawing(icon);
    if (!drawing) return this.createImage(icon, iconCss, title);
    this.addCSSClass(drawing, ...iconCss);
    if (title) {
      drawing.setAttribute('role', 'img');
      drawing.setAttribute('aria-label', title);
    } else drawing.setAttribute('aria-hidden', 'true');
    return drawing;
  }

  /** Returns the host's icon, or the built-in one. */
  getIcon(name: BuiltInIcon): string {
    const icons: Readonly<Record<string, string | undefined>> = this.settings.icons ?? {};
    return icons[name] || builtInIcon(name);
  }

  /** Returns an icon that has no built-in version. Undefined if the host doesn't provide it. */
  getAvatar(name: IconName): string | undefined {
    return this.settings.icons?.[name] || undefined;
  }

  /** Undefined if the address isn't safe for a link. */
  createAnchor(
    address: unknown,
    text = '',
    classes: Classes = [],
    linkHandler: LinkHandler | undefined = this.settings.linkHandler,
  ): HTMLAnchorElement | undefined {
    const href = linkAddress(address);
    if (!href) return undefined;
    const anchor = this.createElement('a', classes, text || undefined);
    anchor.href = href;
    const { openLinksInNewWindow } = this.settings;
    setLinkTarget(anchor, { linkHandler, openLinksInNewWindow });
    return anchor;
  }

  /** Returns the address of an image or recording. Undefined if the page may not load it: show a link instead. */
  contentAddress(address: unknown): string | undefined {
    return contentAddress(address, this.settings.contentHosts);
  }

  /** Returns the address of a page for a frame. Undefined if the frame may not load it. */
  frameAddress(address: unknown): string | undefined {
    return frameAddress(address, this.settings.contentHosts);
  }

  /** Returns a message's text as nodes. Addresses become links, or players if `emVideo` is set. */
  linkify(text: string, { emHTML = false, emVideo = false }: LinkifyOptions = {}): DocumentFragment {
    const { contentHosts, embeddedVideo, linkHandler, openLinksInNewWindow } = this.settings;
    const content = emHTML ? cleanMarkup(text, contentHosts) : document.createDocumentFragment();
    if (!emHTML) content.append(text);
    for (const link of content.querySelectorAll('a')) setLinkTarget(link, { linkHandler, openLinksInNewWindow });
    replaceAddresses(content, (address) => {
      const player = emVideo && embeddedVideo ? this.#createPlayer(address) : undefined;
      return player ?? this.createAnchor(address, address) ?? document.createTextNode(address);
    });
    return content;
  }

  #createDrawing(icon: string): SVGElement | undefined {
    const drawing = this.#drawings.get(icon) ?? (isSVG(icon) ? cleanDrawing(icon) : undefined);
    if (drawing) this.#drawings.set(icon, drawing);
    return drawing && document.importNode(drawing, true);
  }

  #createPlayer(address: string): HTMLElement | undefined {
    const source = this.frameAddress(getPlayerAddress(address, this.settings.videoHub));
    if (!source) return undefined;
    const frame = this.createElement('iframe');
    frame.title = address;
    frame.allow = 'accelerometer; autoplay; encrypted-media; fullscreen; gyroscope; picture-in-picture';
    frame.src = source;
    const wrapper = this.createDiv([getYouTubeID(address) ? 'youtube-wrapper' : 'wtb-wrapper']);
    wrapper.append(frame);
    return wrapper;
  }
}
