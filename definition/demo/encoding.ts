/** Encodes a text as UTF-8 in Base64. The server sends long texts and files in this format. */
export const encodeText = (text: string): string => btoa(String.fromCharCode(...new TextEncoder().encode(text)));
