/*
 * Shows a location as an attachment frame with an icon, a name and a link to a map. The link is
 * left out if the message has actions.
 */
import type { LocationPayload } from '../../core/messages.ts';
import { createAttachmentFrame, createAttachmentIcon, createIconLink } from './attachmentFrame.ts';
import { MessageComponent } from './messageComponent.ts';

const zoom = 12;
/**
 * The query places the marker, and the part after "#" sets the zoom and the centre.
 */
const mapOf = (latitude: number, longitude: number) =>
  `https://www.openstreetmap.org/?mlat=${latitude}&mlon=${longitude}#map=${zoom}/${latitude}/${longitude}`;

export class LocationMessageComponent extends MessageComponent<LocationPayload> {
  protected createContent(): HTMLElement {
    const { util } = this;
    const { title, url } = this.payload.location;
    // Unchecked data: coordinates may come as texts.
    const [latitude, longitude] = [Number(this.payload.location.latitude), Number(this.payload.location.longitude)];
    // Without a title, 48.13743 and 11.57549 become "48.1374, 11.5755".
    const name = title || `${latitude.toFixed(4)}, ${longitude.toFixed(4)}`;
    const { element, placeholder, controls } = createAttachmentFrame(util, name, this.hasActions());
    placeholder.append(createAttachmentIcon(util, util.getIcon('shareMenuLocation')));
    const look = { icon: util.getIcon('externalLink'), title: this.translations.openMap };
    // An empty url also leads to the map built from the coordinates.
    const link = createIconLink(util, url || mapOf(latitude, longitude), look);
    if (link && !this.hasActions()) controls.append(link);
    return element;
  }
}
