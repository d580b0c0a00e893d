export const strings = {
  chooseFile: 'Choose a file',
  chooseFiles: 'Choose files',
  dropFile: 'or drop it here',
  dropFiles: 'or drop them here',
  unknownFileType: 'unknown',
  singleFileTypeUploadError: "Files of the type {fileType} can't be added here.",
  multipleFileTypeUploadError: "Files of these types can't be added here: {fileTypes}",
  tooManyFiles: 'Only one file can be added here.',
};
