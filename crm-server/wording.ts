/** Converts keys and URLs between the form that clients see and the one that the services use. */
export interface Wording {
  /** Converts the JSON of an answer. */
  toClient(text: string): string;
  /** Converts a path, a parameter or the JSON of a request. */
  fromClient(text: string): string;
}

/** All keys that this server assigns have 15 digits. */
const key = '30[01]\\d{12}\\b';

const keyPrefix = 'No #7/8? ';
const encodedPrefix = encodeURIComponent(keyPrefix);

export const wordings = {
  /** Keys of 18 digits. As JavaScript numbers, neighboring keys would be equal. */
  'long-keys': {
    toClient: (text) => text.replace(new RegExp(`\\b(?=${key})`, 'g'), '987'),
    fromClient: (text) => text.replace(new RegExp(`\\b987(?=${key})`, 'g'), ''),
  },
  /** Keys that are texts, and have to be encoded in URLs. */
  'text-keys': {
    toClient: (text) =>
      text
        .replace(new RegExp(`(?<=[:,[])${key}`, 'g'), '"$&"')
        .replace(new RegExp(`(?<=")${key}`, 'g'), `${keyPrefix}$&`)
        .replace(new RegExp(`(?<=/)${key}`, 'g'), `${encodedPrefix}$&`),
    fromClient: (text) => text.replaceAll(keyPrefix, '').replaceAll(encodedPrefix, ''),
  },
  /** Links that contain the version and the port. Callers can omit both. */
  'full-links': {
    toClient: (text) =>
      text
        .replaceAll('/crmRestApi/resources/latest', '/crmRestApi/resources/11.13.18.05')
        .replace(/"https:\/\/([^/:"]+)\/crmRestApi/g, '"https://$1:443/crmRestApi'),
    fromClient: (text) => text.replaceAll('/crmRestApi/resources/11.13.18.05', '/crmRestApi/resources/latest'),
  },
} satisfies Readonly<Record<string, Wording>>;
