// They tell what a text looks like, not whether it is safe to open: LINK_REGEX takes any scheme.

/** Card values that match are shown as links. */
export const LINK_REGEX = /^[-a-zA-Z0-9@:%._+~#=]{1,256}:\/\/[-a-zA-Z0-9()@:%_+.~#?&//="'[\]{}<>,^$!]+$/;
/** The scheme may be missing. Names such as "example.company" end in more than a few letters. */
export const URL_REGEX =
  /^(http:\/\/www\.|https:\/\/www\.|http:\/\/|https:\/\/)?[a-z0-9]+([-.]{1}[a-z0-9]+)*\.[a-z]{2,63}(:[0-9]{1,5})?(\/.*)?$/;
export const EMAIL_REGEX =
  /^(([^<>()[\].,;:\s@"]+(\.[^<>()[\].,;:\s@"]+)*)|(".+"))@(([^<>()[\].,;:\s@"]+\.)+[^<>()[\].,;:\s@"]{2,})$/i;
/** A phone number of ten digits, with or without a country code. */
export const NUMBER_REGEX = /^(\+\d{1,3}[- ]?)?\d{10}$/;
