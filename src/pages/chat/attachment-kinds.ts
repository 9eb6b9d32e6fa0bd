/** What an attachment is called, by the server's word for its kind. */
export const kindNames: Readonly<Record<string, string>> = {
  image: 'Foto',
  audio: 'Áudio',
  video: 'Vídeo',
  document: 'Documento',
};
