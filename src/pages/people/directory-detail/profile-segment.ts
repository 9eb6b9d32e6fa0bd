import { Component, computed, inject, input, output, type Resource } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { personCircleOutline, ribbonOutline } from 'ionicons/icons';
import { Account } from '../../../services/account';
import { Tenant } from '../../../services/tenant';
import { KeywordBadge } from '../../../shared/keyword-badge';
import { markupOf, safeHtml } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import type { ExpertiseBadgeUserTO, FullUserTO } from '../records';
import { FieldList } from './field-list';
import { emergencySection, hrSections, personalSection, workFields } from './profile-fields';
import { QrBadge } from './qr-badge';

addIcons({ personCircleOutline, ribbonOutline });

/** The data in a person's profile. Private sections are displayed only to users who may see them. */
@Component({
  selector: 'app-profile-segment',
  imports: [ui, FieldList, KeywordBadge, QrBadge, TranslatePipe],
  templateUrl: './profile-segment.html',
  styleUrl: './profile-segment.scss',
})
export class ProfileSegment {
  readonly user = input.required<FullUserTO>();
  readonly myProfile = input.required<boolean>();
  readonly expertises = input.required<Resource<ExpertiseBadgeUserTO[] | undefined>>();
  readonly openTags = output();

  private readonly account = inject(Account);
  private readonly tenant = inject(Tenant);
  private readonly sanitizer = inject(DomSanitizer);

  /**
   * True on the user's own profile, and for administrators. In a community, whose members come from different
   * companies, nobody sees private data.
   */
  private readonly isPrivate = computed(() => {
    const configuration = this.tenant.configuration();
    const isEntitled = this.myProfile() || this.account.loggedUser()?.administrator === true;
    return configuration !== undefined && !configuration.community && isEntitled;
  });
  protected readonly workFields = computed(() => workFields(this.user(), this.isPrivate()));
  protected readonly showsHrRecords = computed(
    () => this.isPrivate() && this.tenant.configuration()?.erpIntegration === true,
  );
  protected readonly sections = computed(() => {
    if (!this.isPrivate()) return [];
    const { externalCodeLabel = '', isCpfRequired = false } = this.tenant.configuration() ?? {};
    return this.showsHrRecords()
      ? hrSections(this.user(), externalCodeLabel)
      : [personalSection(this.user(), externalCodeLabel, isCpfRequired)];
  });
  protected readonly emergency = computed(() => this.isPrivate() && emergencySection(this.user()));
  protected readonly description = computed(() =>
    this.sanitizer.bypassSecurityTrustHtml(safeHtml(markupOf(this.user().description ?? ''))),
  );
}
