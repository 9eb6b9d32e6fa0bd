import { inject, Service } from '@angular/core';
import { Api, path } from '../../services/api';

type AuditAction = 'ADICIONAR' | 'REMOVER';

/** Reports check-ins to the server's audit log. Errors of these calls are ignored. */
@Service()
export class MeetingAuditService {
  private readonly api = inject(Api);

  insertMeetingAppointmentConferenceAudit(appointmentId: number, action: AuditAction): void {
    this.sendAuditEntry(path`/meeting/audit/conference/${appointmentId}/${action}`);
  }

  insertMeetingAppointmentConferenceFreeAudit(conferenceId: number, userId: number): void {
    this.sendAuditEntry(path`/meeting/audit/freeConference/${conferenceId}/${userId}/ADICIONAR`);
  }

  insertMeetingAppointmentSponsorAudit(sponsorId: number, inviteeId: number, action: AuditAction): void {
    this.sendAuditEntry(path`/meeting/audit/sponsor/${sponsorId}/${inviteeId}/${action}`);
  }

  insertMeetingAppointmentSponsorFreeAudit(appointmentId: number, userId: number): void {
    this.sendAuditEntry(path`/meeting/audit/freeSponsor/${appointmentId}/${userId}/ADICIONAR`);
  }

  private sendAuditEntry(call: string): void {
    this.api.withoutRefresh.send('PUT', call).subscribe({ error: () => undefined });
  }
}
