const audio = '.aac, .amr, .m4a, .mp3, .mp4a, .mpga, .oga, .ogg, .wav, audio/*';
const file =
  '.7z, .csv, .doc, .docx, .eml, .ics, .key, .log, .msg, .neon, .numbers, .odt, .pages, .pdf, .pps, .ppsx, .ppt, .pptx, .rtf, .txt, .vcf, .xls, .xlsx, .xml, .yml, .yaml, application/msword, application/vnd.openxmlformats-officedocument.wordprocessingml.document';
const image = '.gif, .jfif, .jpeg, .jpg, .png, .svg, .tif, .tiff, .webp, image/*';
const video = '.3g2, .3gp, .avi, .m4v, .mov, .mp4, .mpeg, .mpg, .ogv, .qt, .webm, .wmv, video/*';

/** File types that users can pick, as values of an input's `accept` attribute. */
export const FILE_TYPES = {
  AUDIO: audio,
  FILE: file,
  IMAGE: image,
  VIDEO: video,
  ALL: [audio, file, image, video].join(','),
} as const;

/** Maximum size of an attachment, in megabytes. */
export const MAX_MB = 25;
