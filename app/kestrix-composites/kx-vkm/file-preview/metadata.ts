/*
 * Declares five text properties. The default kind, "file", isn't among the previewed kinds, so
 * media appears only on request.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    kind: { type: 'string', value: 'file' },
    url: { type: 'string', value: '' },
    fileName: { type: 'string', value: '' },
    subtext: { type: 'string', value: '' },
    icon: { type: 'string', value: 'file_doc' },
  },
};
