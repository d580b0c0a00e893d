import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';

export interface FilePreviewProperties {
  /** "image", "video" or "audio". Other files have no preview. */
  kind: string;
  /** Address that the page can load. */
  url: string;
  fileName: string;
  subtext: string;
  icon: string;
}

const previewedKinds: ReadonlySet<string> = new Set(['image', 'video', 'audio']);

export class FilePreviewViewModel implements ViewModel<FilePreviewProperties> {
  /** True if the browser doesn't support the format. */
  readonly #isUnreadable = observable(false);

  constructor(private readonly context: ViewModelContext<FilePreviewProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  get previewKind(): string {
    const { kind, url } = this.context.properties;
    return previewedKinds.has(kind) && url && !this.#isUnreadable.value ? kind : 'file';
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'url') this.#isUnreadable.value = false;
  }

  markUnreadable(): void {
    this.#isUnreadable.value = true;
  }
}
