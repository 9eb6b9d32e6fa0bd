export async function blobToBase64(blob: Blob): Promise<string> {
  const array = new Uint8Array(await blob.arrayBuffer());
  let text = '';
  // A function accepts only a limited number of arguments, so the bytes are converted in parts.
  for (let i = 0; i < array.length; i += 0x8000)
    text += String.fromCharCode(...array.subarray(i, i + 0x8000));
  return btoa(text);
}
