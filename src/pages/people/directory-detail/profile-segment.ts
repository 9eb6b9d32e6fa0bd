import { Component, computed, inject, input, output, type Resource } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { personCircleOutline, ribbonOutline } from 'ionicons/icons';
import { Account } from '../../../services/account';
import { Tenant } from '../../../services/tenant';
import { KeywordBadge } from '../../../shared/keyword-badge';
import { convertPlainTextToHtml, toSafeHtml } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import type { ExpertiseBadgeUserTO, FullUserTO } from '../records';
import { FieldList } from './field-list';
import {
  createEmergencyContactSection,
  createHrDataSections,
  createPersonalDataSection,
  listCompanyAndContactFields,
} from './profile-fields';
import { QrBadge } from './qr-badge';

addIcons({ personCircleOutline, ribbonOutline });

/** The tab of a profile with the person's data. Private data is visible only to the person and to administrators. */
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
   * Users can see their own private data, and administrators can see everybody's. In a community of several companies,
   * private data is never displayed.
   */
  private readonly canSeePrivateData = computed(() => {
    const configuration = this.tenant.configuration();
    const isEntitled = this.myProfile() || this.account.loggedUser()?.administrator === true;
    return configuration !== undefined && !configuration.community && isEntitled;
  });
  protected readonly companyAndContactFields = computed(() =>
    listCompanyAndContactFields(this.user(), this.canSeePrivateData()),
  );
  protected readonly showsHrRecords = computed(
    () => this.canSeePrivateData() && this.tenant.configuration()?.erpIntegration === true,
  );
  protected readonly privateDataSections = computed(() => {
    if (!this.canSeePrivateData()) return [];
    const { externalCodeLabel = '', isCpfRequired = false } = this.tenant.configuration() ?? {};
    return this.showsHrRecords()
      ? createHrDataSections(this.user(), externalCodeLabel)
      : [createPersonalDataSection(this.user(), externalCodeLabel, isCpfRequired)];
  });
  protected readonly emergencyContactSection = computed(
    () => this.canSeePrivateData() && createEmergencyContactSection(this.user()),
  );
  protected readonly personalSummaryHtml = computed(() =>
    this.sanitizer.bypassSecurityTrustHtml(toSafeHtml(convertPlainTextToHtml(this.user().description ?? ''))),
  );
}
