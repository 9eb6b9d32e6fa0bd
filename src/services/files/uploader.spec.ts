import { HttpEventType, provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import type { FileTO } from '../../records/records';
import { Messages } from '../overlays/messages';
import { Uploader, UploadList } from './uploader';

const settled = () => new Promise((resolve) => setTimeout(resolve));

it('a failed upload can be repeated, and does not stop the uploads of other files', async () => {
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('');
  const presentToast = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideTranslateService(),
      { provide: Messages, useValue: { presentToast, closeOutdatedToast: vi.fn() } },
    ],
  });
  const http = TestBed.inject(HttpTestingController);
  const uploader = TestBed.inject(Uploader);
  const stored: FileTO[] = [];
  const uploads = new UploadList(async (upload) => {
    const sent = await upload.send({ path: '/storage/uploadFile' });
    if (sent.ok) stored.push(sent.value);
    return sent.ok;
  });
  const photo = new File(['photo'], 'IMG_1.JPG', { type: 'image/jpeg' });
  const report = new File(['report'], 'relatório.pdf', { type: 'application/pdf' });
  for (const file of [photo, report]) void uploads.addAndStartUpload(uploader.createUpload(file));
  await settled();

  const [first, second] = http.match(() => true);
  const names = [first, second].map(({ request }) => ((request.body as FormData).get('file') as File).name);
  expect(names).toEqual(['default_user.jpg', 'relatório.pdf']);
  first.event({ type: HttpEventType.UploadProgress, loaded: 2, total: 3 });
  expect(uploads.all().map(({ percentage }) => percentage())).toEqual([67, 0]);

  first.flush('', { status: 500, statusText: 'Error' });
  second.flush({ id: 2 });
  await settled();
  expect(uploads.all().map(({ stage }) => stage())).toEqual(['failed']);
  expect([uploads.isAnyUploadRunning(), presentToast.mock.calls]).toEqual([
    false,
    [['Erro ao salvar', 'danger']],
  ]);

  void uploads.startOrRetryUpload(uploads.all()[0]);
  await settled();
  http.expectOne(() => true).flush(null);
  await settled();
  expect(uploads.all().map(({ stage }) => stage())).toEqual(['failed']);

  void uploads.startOrRetryUpload(uploads.all()[0]);
  await settled();
  http.expectOne(() => true).flush({ id: 1 });
  await settled();
  expect([uploads.all(), stored]).toEqual([[], [{ id: 2 }, { id: 1 }]]);
});
