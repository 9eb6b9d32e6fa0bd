import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { personRemoveOutline } from 'ionicons/icons';
import { EmptyCard } from '../lists/empty-card';

addIcons({ personRemoveOutline });

/** Displayed in place of the list if the user has no manager who could decide their requests. */
@Component({
  selector: 'app-no-manager-card',
  imports: [EmptyCard, TranslatePipe],
  template: `
    <app-empty-card icon="person-remove-outline" heading="Você não possui Gerente cadastrado">
      {{ 'Favor contactar o gestor da plataforma' | translate }}
    </app-empty-card>
  `,
})
export class NoManagerCard {}
