import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';

export interface FilePreviewProperties {
  /** "image", "video" or "audio". Anything else is a file like any other. */
  kind: string;
  /** What the page can load. */
  url: string;
  fileName: string;
  subtext: string;
  icon: string;
}

const played: ReadonlySet<string> = new Set(['image', 'video', 'audio']);

export class FilePreviewViewModel implements ViewModel<FilePreviewProperties> {
  /** The browser does not know the format. */
  readonly #isUnreadable = observable(false);

  constructor(private readonly context: ViewModelContext<FilePreviewProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  get shown(): string {
    const { kind, url } = this.context.properties;
    return played.has(kind) && url && !this.#isUnreadable.value ? kind : 'file';
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'url') this.#isUnreadable.value = false;
  }

  giveUp(): void {
    this.#isUnreadable.value = true;
  }
}
