/*
 * Shows the record's picture, or a newer one that the user has just added, and tells the form
 * about the new file. chooseSource opens a sheet with two sources, and the choice leads through
 * takePicture and showDeviceFile to a childDispatch event. The new picture is held in an
 * observable and belongs to this class, which releases it when another one replaces it or the
 * element is disconnected.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import { type ShownFile, showDeviceFile } from '../../../device/shownFile.ts';
import { openActionSheet } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/photo.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import type { FieldProperties } from '../shared/field/index.ts';
import { type PictureSource, takePicture } from './takePicture.ts';

/** A new picture for the record, which isn't saved yet. */
export interface PictureDetail {
  readonly name: string;
  /** Path of the file on the device. */
  readonly url: string;
  readonly title: string;
  /** Child collection with the record's pictures. */
  readonly childName: string | undefined;
}

const makeChoice = (value: PictureSource, icon: string, label: string) => ({ name: value, value, icon, label });

export class InputAvatarViewModel {
  readonly translate = say;
  readonly #newPicture = observable<ShownFile | undefined>(undefined);

  constructor(private readonly context: ViewModelContext<FieldProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  /** The picture that the user has just taken, or the record's picture. */
  get picture(): string {
    // Only null and undefined fall through to the next candidate. The result is empty if there is
    // neither a new picture nor one in the record.
    return this.#newPicture.value?.url ?? this.context.properties.item.imgValue?.value ?? '';
  }

  get isReadOnly(): boolean {
    return this.context.properties.item.readonly.value;
  }

  disconnected(): void {
    this.#newPicture.peek()?.release();
  }

  chooseSource(event: Event): void {
    event.stopPropagation();
    openActionSheet({
      title: say('contact.ADD_IMAGE'),
      items: [
        makeChoice('camera', 'camera', say('attachment.ATTACHMENT_TAKE_PHOTO_FROM_CAMERA')),
        makeChoice('gallery', 'library_image', say('attachment.ATTACHMENT_FROM_GALLERY')),
      ],
      // Without a choice, nothing happens.
      callback: (chosen) => chosen && void this.#takePicture(chosen.value),
    });
  }

  async #takePicture(source: PictureSource): Promise<void> {
    const url = await takePicture(source);
    if (!url) return;
    const newPicture = await showDeviceFile(url);
    // The previous picture is released only when the next one is ready. If showDeviceFile fails,
    // the previous one stays on the screen.
    this.#newPicture.peek()?.release();
    this.#newPicture.value = newPicture;
    const { name, props } = this.context.properties.item;
    // "/cache/kim.jpg" becomes "kim.jpg". Without a slash, lastIndexOf returns -1, and the whole
    // path becomes the title.
    const title = url.slice(url.lastIndexOf('/') + 1);
    // The form gets the path on the device, not the url of newPicture, which is meant for display
    // and is released later.
    emitEvent<PictureDetail>(this.context.element, 'childDispatch', { name, url, title, childName: props.childName });
  }
}
