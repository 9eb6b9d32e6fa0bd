/** Draws the picture in another size. `background` is the colour behind its transparent parts. */
export function drawScaledPicture(
  picture: ImageBitmap,
  scale: number,
  background = 'transparent',
): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.width * scale);
  canvas.height = Math.round(picture.height * scale);
  const context = canvas.getContext('2d')!;
  Object.assign(context, { imageSmoothingQuality: 'high', fillStyle: background });
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  return canvas;
}

/** Converts the content of a canvas to a picture file. `quality` goes from 0 to 100. */
export async function convertCanvasToPictureFile(
  canvas: HTMLCanvasElement | OffscreenCanvas,
  name: string,
  type: 'image/jpeg' | 'image/png',
  quality: number,
): Promise<File> {
  const content =
    canvas instanceof HTMLCanvasElement
      ? await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality / 100))
      : await canvas.convertToBlob({ type, quality: quality / 100 });
  if (!content) throw new Error('The canvas has no picture');
  return new File([content], name, { type });
}
