/**
 * English texts for choosing, dropping and refusing files, with separate wording for one and
 * several, as in `{fileType}` and `{fileTypes}`.
 */
export const strings = {
  chooseFile: 'Choose a file',
  chooseFiles: 'Choose files',
  dropFile: 'or drop it here',
  dropFiles: 'or drop them here',
  unknownFileType: 'unknown',
  singleFileTypeUploadError: 'You can’t add files of type {fileType} here.',
  multipleFileTypeUploadError: 'You can’t add files of these types here: {fileTypes}',
  tooManyFiles: 'You can only add one file here.',
};
