/** A kind of notification, with an example text. */
interface NoticeKind {
  /** The record type that the notification centre uses. */
  resourceType: string;
  /** The record type that the app sends to mark a notification as read. */
  entityType: string;
  /** The menu entry whose unread counter includes these notifications. */
  podType?: string;
  icon: string;
  label: string;
  action?: string;
  /** Sent by the system, not by a colleague. */
  automatic?: true;
  /** Sent to phones only, not to the notification centre. */
  onlyPushed?: true;
  /** Sent to the notification centre only: phones have no page for it. */
  onlyListed?: true;
}

/**
 * The kinds of notifications, by the names that push notifications use. When the sandbox starts, each person already
 * has notifications of these kinds, in this order, from the newest to the oldest.
 */
export const noticeKinds: Record<string, NoticeKind> = {
  nuvra: {
    resourceType: 'entity.NuvraPost',
    entityType: 'NUVRA',
    podType: 'nuvra',
    icon: 'fa-comments',
    label: 'comentou a sua publicação: <b>“Parabéns a toda a equipe!”</b>',
  },
  message: {
    resourceType: 'entity.ChatPost',
    entityType: 'MESSAGE',
    podType: 'message',
    icon: 'fa-envelope',
    label: 'enviou uma mensagem para você',
  },
  timeCard: {
    resourceType: 'entity.TimeCardAbono',
    entityType: 'TIMECARDABONO',
    podType: 'timeCard',
    icon: 'fa-clock',
    label: 'pediu abono de <b>2 horas</b> por consulta médica',
  },
  news: {
    resourceType: 'entity.NewsItem',
    entityType: 'NEWS',
    podType: 'news',
    icon: 'fa-newspaper',
    label: 'publicou a notícia <b>Nova linha de massas integrais chega às lojas</b>',
  },
  event: {
    resourceType: 'entity.EventItem',
    entityType: 'EVENTS',
    podType: 'events',
    icon: 'fa-calendar',
    label: 'convidou você para <b>Café com a diretoria</b>',
  },
  poll: {
    resourceType: 'entity.PollQuestion',
    entityType: 'POLL',
    podType: 'poll',
    icon: 'fa-chart-bar',
    label: 'quer saber a sua opinião: <b>Como você vem para o trabalho?</b>',
  },
  service: {
    resourceType: 'entity.ServiceTask',
    entityType: 'SERVICE',
    podType: 'task',
    icon: 'fa-check-square',
    label: 'atribuiu a você a tarefa <b>Revisar o inventário de notebooks</b>',
  },
  paycheck: {
    resourceType: 'entity.Paycheck',
    entityType: 'PAYCHECK',
    podType: 'paycheck',
    icon: 'fa-dollar-sign',
    label: 'O seu <b>contracheque</b> deste mês está disponível',
    automatic: true,
  },
  video: {
    resourceType: 'entity.VideoItem',
    entityType: 'VIDEO',
    podType: 'video',
    icon: 'fa-video',
    label: 'publicou o vídeo <b>Por dentro da fábrica de Bento Gonçalves</b>',
  },
  photobookPicture: {
    resourceType: 'entity.PhotoBookPicture',
    entityType: 'PHOTOBOOKPICTURE',
    podType: 'photoBook',
    icon: 'fa-image',
    label: 'comentou uma foto do álbum <b>Festa junina</b>',
  },
  batidaAlteracao: {
    resourceType: 'entity.TimeCardBatidaAlteracao',
    entityType: 'TIMECARD_BATIDA_ALTERTACAO',
    podType: 'timeCard',
    icon: 'fa-clock',
    label: 'aprovou o seu <b>ajuste de batida</b>',
  },
  erpUsersFerias: {
    resourceType: 'entity.ErpUsersFerias',
    entityType: 'ERPUSERSFERIAS',
    podType: 'vacations',
    icon: 'fa-sun',
    label: 'aprovou as suas <b>férias</b>',
  },
  erpUsersEndereco: {
    resourceType: 'entity.ErpUsersEndereco',
    entityType: 'ERPUSERSENDERECO',
    icon: 'fa-home',
    label: 'aprovou a mudança do seu <b>endereço</b>',
  },
  erpRequestCracha: {
    resourceType: 'entity.ErpRequestCracha',
    entityType: 'ERPREQUESTCRACHA',
    icon: 'fa-id-card',
    label: 'respondeu ao seu pedido de <b>crachá</b>',
  },
  erpRequestPlanoDeSaude: {
    resourceType: 'entity.ErpRequestPlanoDeSaude',
    entityType: 'ERPREQUESTPLANODESAUDE',
    icon: 'fa-heart',
    label: 'respondeu ao seu pedido de <b>plano de saúde</b>',
  },
  gradeHorario: {
    resourceType: 'entity.TimeCardGradeHorarioSolicitacoes',
    entityType: 'TIMECARD_GRADE_HORARIO_SOLICITACOES',
    podType: 'timeCard',
    icon: 'fa-clock',
    label: 'aprovou a sua <b>mudança de horário</b>',
  },
  contactUs: {
    resourceType: 'entity.ContactUsReport',
    entityType: 'CONTACT_US',
    podType: 'contactus',
    icon: 'fa-bullhorn',
    label: 'respondeu ao seu relato na <b>ouvidoria</b>',
  },
  adfEvaluated: {
    resourceType: 'entity.ADFControl',
    entityType: 'ADFCONTROL',
    icon: 'fa-star',
    label: 'comentou a sua <b>avaliação de desempenho</b>',
    action: 'ADF_CONTROL_EVALUATED_ANSWER',
    onlyListed: true,
  },
  adfEvaluator: {
    resourceType: 'entity.ADFControl',
    entityType: 'ADFCONTROL',
    icon: 'fa-star',
    label: 'concluiu a sua <b>avaliação de desempenho</b>',
    action: 'ADF_CONTROL_EVALUATOR_ANSWER',
    onlyListed: true,
  },
  jobOpportunity: {
    resourceType: 'entity.JobOpportunity',
    entityType: 'JOBOPPORTUNITY',
    icon: 'fa-briefcase',
    label: 'Nova vaga: <b>Coordenação de Dados</b>',
    automatic: true,
    onlyPushed: true,
  },
};
