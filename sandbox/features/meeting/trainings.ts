import type { TrainingGroupTO } from '../../../src/pages/people/records.ts';

/** The appointments that profiles display as trainings. Each person has attended some of them. */
export const trainingGroups: TrainingGroupTO[] = [
  {
    title: 'Convenção Serra Clara 2026',
    listInviteeAppointments: [
      { title: 'Abertura: de onde viemos', meetingSlots: { labelDateFull: '14/09/2026 09:00 - 10:00' } },
      {
        title: 'Oficina: atendimento que encanta',
        meetingSlots: { labelDateFull: '14/09/2026 10:30 - 12:00' },
      },
      {
        title: 'Segurança alimentar na prática',
        meetingSlots: { labelDateFull: '15/09/2026 14:00 - 15:30' },
      },
    ],
  },
  {
    title: 'Trilha de Liderança',
    listInviteeAppointments: [
      { title: 'Conversas difíceis', meetingSlots: { labelDateFull: '03/11/2026 09:00 - 11:00' } },
      { title: 'Metas que fazem sentido', meetingSlots: { labelDateFull: '10/11/2026 09:00 - 11:00' } },
    ],
  },
];
