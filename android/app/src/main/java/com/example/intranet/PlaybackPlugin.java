package com.example.intranet;

import android.content.Intent;
import androidx.core.content.ContextCompat;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** Keeps audio and video playing while the app is in the background or the phone is locked. */
@CapacitorPlugin(name = "Playback")
public class PlaybackPlugin extends Plugin {

    @PluginMethod
    public void start(PluginCall call) {
        Intent service = createServiceIntent().putExtra(PlaybackService.TITLE, call.getString("title"));
        runOrReject(call, () -> ContextCompat.startForegroundService(getContext(), service));
    }

    /** Asks the service to stop itself. Android ends the whole app if a service is stopped before its notification is visible. */
    @PluginMethod
    public void stop(PluginCall call) {
        runOrReject(call, () -> getContext().startService(createServiceIntent().setAction(PlaybackService.STOP)));
    }

    private Intent createServiceIntent() {
        return new Intent(getContext(), PlaybackService.class);
    }

    private void runOrReject(PluginCall call, Runnable action) {
        try {
            action.run();
            call.resolve();
        } catch (IllegalStateException e) {
            call.reject("Android does not start services for an app in the background", e);
        }
    }
}
