// These patterns describe the form of a text, not whether it's safe to open: LINK_REGEX accepts any scheme.

/** Values on a card that match are shown as links. */
export const LINK_REGEX = /^[-a-zA-Z0-9@:%._+~#=]{1,256}:\/\/[-a-zA-Z0-9()@:%_+.~#?&//="'[\]{}<>,^$!]+$/;
/** The scheme is optional. The last part can be long, as in "example.company". */
export const URL_REGEX =
  /^(http:\/\/www\.|https:\/\/www\.|http:\/\/|https:\/\/)?[a-z0-9]+([-.]{1}[a-z0-9]+)*\.[a-z]{2,63}(:[0-9]{1,5})?(\/.*)?$/;
export const EMAIL_REGEX =
  /^(([^<>()[\].,;:\s@"]+(\.[^<>()[\].,;:\s@"]+)*)|(".+"))@(([^<>()[\].,;:\s@"]+\.)+[^<>()[\].,;:\s@"]{2,})$/i;
/** A phone number of ten digits, with or without a country code. */
export const NUMBER_REGEX = /^(\+\d{1,3}[- ]?)?\d{10}$/;
