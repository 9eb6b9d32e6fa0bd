import { Capacitor } from '@capacitor/core';

/** The standard Base64 text of bytes. */
export function bufferToBase64(bytes: ArrayBuffer | Uint8Array): string {
  const array = new Uint8Array(bytes);
  let text = '';
  // In pieces: a call takes only so many arguments.
  for (let i = 0; i < array.length; i += 0x8000)
    text += String.fromCharCode(...array.subarray(i, i + 0x8000));
  return btoa(text);
}

export const blobToBase64 = async (blob: Blob): Promise<string> => bufferToBase64(await blob.arrayBuffer());

/** The bytes of a Base64 data URL, with its MIME type. */
export function dataURItoBlob(dataUrl: string): Blob {
  const comma = dataUrl.indexOf(',');
  const type = /^data:([^;,]*)/.exec(dataUrl)?.[1];
  return new Blob([Uint8Array.from(atob(dataUrl.slice(comma + 1)), (byte) => byte.charCodeAt(0))], { type });
}

/** The content of a local file, such as a clip that the device has recorded, as a data URL. */
export async function toBase64(fileUrl: string): Promise<string> {
  const answer = await fetch(Capacitor.convertFileSrc(fileUrl));
  if (!answer.ok) throw new Error(`Cannot read ${fileUrl}`);
  const file = await answer.blob();
  return `data:${file.type};base64,${await blobToBase64(file)}`;
}

/** A picture from the web as a data URL of the given type; its server must allow that it is read. */
export async function canvasUrlToBase64(url: string, mimeType: string): Promise<string> {
  const picture = new Image();
  picture.crossOrigin = 'anonymous';
  picture.src = url;
  await picture.decode();
  const canvas = document.createElement('canvas');
  canvas.width = picture.naturalWidth;
  canvas.height = picture.naturalHeight;
  canvas.getContext('2d')?.drawImage(picture, 0, 0);
  return canvas.toDataURL(mimeType);
}
