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
