/** The standard Base64 text of a file's bytes. */
export async function blobToBase64(blob: Blob): Promise<string> {
  const array = new Uint8Array(await blob.arrayBuffer());
  let text = '';
  // In pieces: a call takes only so many arguments.
  for (let i = 0; i < array.length; i += 0x8000)
    text += String.fromCharCode(...array.subarray(i, i + 0x8000));
  return btoa(text);
}
