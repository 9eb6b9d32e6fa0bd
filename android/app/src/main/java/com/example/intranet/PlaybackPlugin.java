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
        Intent service = service().putExtra(PlaybackService.TITLE, call.getString("title"));
        run(call, () -> ContextCompat.startForegroundService(getContext(), service));
    }

    /** Asks the service to stop itself. Android ends the whole app if a service is stopped before its notification is visible. */
    @PluginMethod
    public void stop(PluginCall call) {
        run(call, () -> getContext().startService(service().setAction(PlaybackService.STOP)));
    }

    private Intent service() {
        return new Intent(getContext(), PlaybackService.class);
    }

    private void run(PluginCall call, Runnable order) {
        try {
            order.run();
            call.resolve();
        } catch (IllegalStateException e) {
            call.reject("Android does not start services for an app in the background", e);
        }
    }
}
