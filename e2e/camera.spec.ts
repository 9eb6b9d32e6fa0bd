import { findChromium } from '../scripts/chromium.ts';
import { countStepsBack, expect, test } from './fixtures';

// Simulates a computer with a camera and a microphone.
test.use({
  viewport: { width: 1280, height: 800 },
  isMobile: false,
  hasTouch: false,
  permissions: ['camera', 'microphone'],
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

test("photos and videos can be taken with a computer's camera", async ({ home }) => {
  const [camera, ready] = [home.locator('app-camera-view'), home.getByText('Pronto para enviar')];

  await home.getByRole('button', { name: 'Criar Postagem' }).click();
  await home.getByRole('button', { name: 'Tirar Foto' }).click();
  await expect.poll(() => countStepsBack(home)).toBe(2);
  await home.goBack();
  await expect(camera).toHaveCount(0);
  await home.getByRole('button', { name: 'Tirar Foto' }).dblclick();
  await camera.getByRole('button', { name: 'Tirar Foto' }).click();
  await expect(ready).toBeVisible();
  await expect(home.getByRole('img', { name: 'Foto' })).toBeVisible();
  await home.getByRole('button', { name: 'Cancelar' }).click();

  await home.getByRole('button', { name: 'Criar Postagem' }).click();
  await home.getByRole('button', { name: 'Gravar Vídeo' }).click();
  await camera.getByRole('button', { name: 'Gravar Vídeo' }).click();
  await expect(camera.getByRole('timer')).toHaveText(/00:0[1-9]/);
  await camera.getByRole('button', { name: 'Parar' }).click();
  await ready.waitFor();
  await expect(home.getByRole('img', { name: 'Vídeo' })).toBeVisible();
});
