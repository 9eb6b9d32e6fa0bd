import { inject, Pipe, type PipeTransform } from '@angular/core';
import type { FileTO } from '../../records/records';
import { Messages } from '../../services/messages';
import { isStorageFileName } from '../../services/uploader';

/**
 * The name to display for a stored file. Photos are called "Foto", because all of them have the same name on the
 * server.
 */
@Pipe({ name: 'fileName' })
export class FileNamePipe implements PipeTransform {
  private readonly messages = inject(Messages);

  transform({ name }: FileTO): string {
    return isStorageFileName(name) ? this.messages.translate('Foto') : (name ?? '');
  }
}
