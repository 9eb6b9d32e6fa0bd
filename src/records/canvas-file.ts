/** What a canvas shows, as a picture file. The quality goes from 0 to 100. */
export async function canvasFile(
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
